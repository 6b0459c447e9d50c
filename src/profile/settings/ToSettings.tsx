import { Navigate } from 'react-router'

/** An address of the settings under which there is no screen. */
export const ToSettings = () => <Navigate replace to="/settings" />
