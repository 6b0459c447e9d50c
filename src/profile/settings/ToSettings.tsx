import { LeadOn } from '#/ui/kit/navigation'

/** An address of the settings under which there is no screen. */
export const ToSettings = () => <LeadOn to="/settings" />
