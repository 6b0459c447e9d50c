import { Navigate } from 'react-router'

export const ToExplore = () => <Navigate replace to="/explore" />
