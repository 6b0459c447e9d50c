import { Redirect } from '#/ui/navigation/navigation'

/** Redirects unknown addresses below `/settings`. */
export const SettingsRedirect = () => <Redirect to="/settings" />
