// What `vitest bench` says, a line each: how long it usually takes, and how much longer one in a hundred does.
const tasksOf = (task) => (task.tasks ? task.tasks.flatMap(tasksOf) : [task])
const time = (ms) => (ms < 1 ? `${(ms * 1000).toFixed(0)} µs` : `${ms.toFixed(ms < 100 ? 1 : 0)} ms`).padStart(9)

export default class {
  onTestRunEnd(modules, errors) {
    console.log('\n  usually 1 in 100')
    for (const { task } of modules) {
      console.log(`\n${task.name}`)
      for (const { name, result } of tasksOf(task)) {
        const { benchmark, errors: faults = [] } = result ?? {}
        const told =
          benchmark?.samples || benchmark?.mean ? `${time(benchmark.median ?? benchmark.mean)}${time(benchmark.p99)}` : '   failed'
        console.log(`  ${told}  ${name}`)
        for (const { message } of faults) console.error(`    ${message}`)
      }
      for (const { message } of task.result?.errors ?? []) console.error(`  ${message}`)
    }
    for (const { message } of errors) console.error(message)
  }
}
