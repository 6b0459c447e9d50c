// Prints one line per benchmark of `vitest bench`: the typical time, and the extra time of the slowest percent.
const tasksOf = (task) => (task.tasks ? task.tasks.flatMap(tasksOf) : [task])
const time = (ms) => (ms < 1 ? `${(ms * 1000).toFixed(0)} µs` : `${ms.toFixed(ms < 100 ? 1 : 0)} ms`).padStart(9)

export default class {
  #told = new Set()

  onTestRunStart() {
    console.log('\n  usually 1 in 100')
  }
  onTestModuleEnd({ id, task }) {
    // The end of a benchmark is reported twice.
    if (this.#told.has(id)) return
    this.#told.add(id)
    console.log(`\n${task.name}`)
    for (const { name, result } of tasksOf(task)) {
      const { mean, median = mean, p99 } = result?.benchmark ?? {}
      console.log(`  ${mean ? time(median) + time(p99) : '  failed          '}  ${name}`)
    }
    for (const { message } of task.result?.errors ?? []) console.error(`  ${message}`)
  }
  onTestRunEnd(_, errors) {
    for (const { message } of errors) console.error(message)
  }
}
