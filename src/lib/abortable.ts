/** The result of the work, or a rejection as soon as the signal aborts. The work itself continues, because others may share it. */
export const abortable = <T>(work: Promise<T>, signal?: AbortSignal): Promise<T> =>
  new Promise((resolve, reject) => {
    const rejectAborted = () => reject(signal?.reason)
    if (signal?.aborted) rejectAborted()
    signal?.addEventListener('abort', rejectAborted)
    work.then(resolve, reject).finally(() => signal?.removeEventListener('abort', rejectAborted))
  })
