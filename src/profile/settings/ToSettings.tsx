import { LeadOn } from '#/ui/kit/navigation'

/** Redirects unknown addresses below `/settings`. */
export const ToSettings = () => <LeadOn to="/settings" />
