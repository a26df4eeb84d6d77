// `npm run check`: all that needs no browser. The quick checks come first, and one that fails keeps no
// other from telling its faults.
import { spawn } from 'node:child_process'

/** Those of one step run side by side; the later steps take the whole machine. */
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

/** Shows what a check says only if it has failed. */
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
