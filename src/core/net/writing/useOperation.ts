import { useLayoutEffect } from 'react'
import { forgetOldOperation, useOperations } from '../request/requestOnce'

/** Whether a request with `once: name` had no response, so that nobody knows whether it was executed. Repeating it costs nothing more. */
export function isOperationUnsure(name: string): boolean {
  const operation = useOperations.getState().named[name]
  return !!operation && !operation.isPending
}

/**
 * For the sheet of such a request, for example a gift, which may be closed and opened again meanwhile. `isAsking`: a response is pending.
 * `isUnsure`: there was none, and the sheet says so. `isOpen`: for a sheet that stays mounted while it is closed. `isShown`: see
 * `forgetOldOperation`.
 */
export function useOperation(name: string, isOpen = true, isShown = false): { isAsking: boolean; isUnsure: boolean } {
  useLayoutEffect(() => {
    if (isOpen) forgetOldOperation(name, isShown)
  }, [name, isOpen, isShown])
  const isAsking = useOperations(({ named }) => named[name]?.isPending === true)
  return { isAsking, isUnsure: useOperations(() => isOperationUnsure(name)) }
}
