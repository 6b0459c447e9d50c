/** The id of the open connection. It stands alone, so that the API client can send it without knowing the socket. */
let id: string | null = null

export const getSocketId = (): string | null => id
export const setSocketId = (value: string | null): void => {
  id = value
}
