// `npm run check` runs all checks that need no browser. The fast ones come first, and a failed
// check doesn't stop the others.
import { spawn } from 'node:child_process'

/** The checks of a step run in parallel. Each of the later steps uses the whole machine. */
const STEPS = [
  {
    format: 'oxfmt --check',
    styles: 'node scripts/check-styles.mjs',
    documentation: 'node scripts/check-docs.mjs',
    'import cycles': 'node scripts/check-import-cycles.mjs',
    'unused code': 'knip --include files,exports,types',
  },
  { 'types and lint': 'oxlint --type-aware --type-check' },
  { 'unit tests': 'vitest run' },
]
const env = { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }) }

/** Runs a check, and returns whether it passes. Prints its output only if it fails. */
const runCheck = (name, command) =>
  new Promise((resolve) => {
    const output = []
    const check = spawn(command, { shell: true, env, stdio: ['ignore', 'pipe', 'pipe'] })
    for (const stream of [check.stdout, check.stderr])
      stream.on('data', (part) => output.push(part))
    check.on('close', (code) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${name}`)
      if (code !== 0) process.stdout.write(Buffer.concat(output))
      resolve(code === 0)
    })
  })

const failed = []
for (const step of STEPS)
  await Promise.all(
    Object.entries(step).map(async ([name, command]) => {
      if (!(await runCheck(name, command))) failed.push(name)
    }),
  )
if (failed.length > 0) {
  console.error(`\nFailed: ${failed.join(', ')}.`)
  if (failed.includes('format')) console.error('Run `npx oxfmt` to fix the formatting.')
  process.exitCode = 1
}
