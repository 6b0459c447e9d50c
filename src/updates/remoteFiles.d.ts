/** Made by the build: the local path of each remote asset, and the name of its content. */
declare module 'virtual:remote-files' {
  const files: Record<string, string>
  export default files
}
