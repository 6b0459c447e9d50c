// Runs before everything that needs the packages. With an older Node, a package would fail with an unexplained SyntaxError.
import { readFileSync } from 'node:fs'

const { engines } = JSON.parse(readFileSync('package.json', 'utf8'))
const [major, minor] = process.versions.node.split('.').map(Number)
const fits = engines.node.split(' || ').some((range) => {
  const [from, since] = range.match(/\d+/g).map(Number)
  return (major === from && minor >= since) || (major > from && !range.startsWith('^'))
})
if (!fits) {
  console.error(`Kivora needs Node ${engines.node}, and this is ${process.versions.node}.`)
  process.exit(1)
}
