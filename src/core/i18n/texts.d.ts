/** Every text in one language, by its key. */
declare module 'virtual:texts/*' {
  const texts: Record<string, string>
  export default texts
}
