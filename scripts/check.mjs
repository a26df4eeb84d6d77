// `npm run check` runs all checks that need no browser. The fast ones come first, and a failed
// check doesn't stop the others.
import { spawn } from 'node:child_process'

/** The checks of a step run in parallel. Each of the later steps uses the whole machine. */
const STEPS = [
  {
    format: 'oxfmt --check',
    styles: 'node scripts/check-styles.mjs',
    pages: 'node scripts/check-pages.mjs',
    circles: 'node scripts/check-circles.mjs',
    'what nobody uses': 'knip --include files,exports,types',
  },
  { 'types and lint': 'oxlint --type-aware --type-check' },
  { logic: 'vitest run' },
]
const env = { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }) }

/** Runs a check, and prints its output only if it fails. */
const passes = (name, command) =>
  new Promise((ended) => {
    const said = []
    const check = spawn(command, { shell: true, env, stdio: ['ignore', 'pipe', 'pipe'] })
    for (const stream of [check.stdout, check.stderr]) stream.on('data', (part) => said.push(part))
    check.on('close', (code) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${name}`)
      if (code !== 0) process.stdout.write(Buffer.concat(said))
      ended(code === 0)
    })
  })

const failed = []
for (const step of STEPS)
  await Promise.all(
    Object.entries(step).map(async ([name, command]) => {
      if (!(await passes(name, command))) failed.push(name)
    }),
  )
if (failed.length > 0) {
  console.error(`\nNot in order: ${failed.join(', ')}.`)
  if (failed.includes('format')) console.error('`npx oxfmt` mends the format.')
  process.exitCode = 1
}
