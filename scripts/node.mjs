// Runs before whatever needs the packages: an older Node would end in a SyntaxError of one of them, and say nothing of why.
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
