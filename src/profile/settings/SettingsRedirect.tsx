import { Redirect } from '#/ui/kit/navigation'

/** Redirects unknown addresses below `/settings`. */
export const SettingsRedirect = () => <Redirect to="/settings" />
