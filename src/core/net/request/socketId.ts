/** The id of the open connection. In its own file, so that the API client can send it without importing the socket. */
let id: string | null = null

export const getSocketId = (): string | null => id
export const setSocketId = (value: string | null): void => {
  id = value
}
