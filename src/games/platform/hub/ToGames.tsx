import { Navigate } from 'react-router'

/** An address of a game under which there is no screen. */
export const ToGames = () => <Navigate replace to="/game" />
