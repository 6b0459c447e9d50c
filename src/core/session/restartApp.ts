export const restartApp = (): void => location.replace('/')
