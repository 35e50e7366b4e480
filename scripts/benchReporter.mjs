/** Prints the figure of each benchmark, its bound and whether it holds. */
export default class BenchReporter {
  onTestCaseResult(test) {
    const { figure, bound } = test.meta()
    const { state, errors } = test.result()
    if (state === 'skipped') {
      console.log(`skipped                     ${test.name}`)
      return
    }
    if (figure === undefined) {
      console.log(`FAILED  ${test.name}: ${errors?.[0]?.message ?? state}`)
      return
    }
    const verdict = state === 'passed' ? 'holds ' : 'BROKEN'
    console.log(`${verdict}  ${rounded(figure).padStart(8)} of ${rounded(bound).padEnd(6)}  ${test.name}`)
  }

  onTestRunEnd(modules, unhandledErrors) {
    const errors = [...modules.flatMap(module => [...module.errors()]), ...unhandledErrors]
    for (const { message } of errors) console.error(message)
  }
}

function rounded(number) {
  return Number.isInteger(number) ? String(number) : number.toFixed(2)
}
