// Fails if two features import each other, directly or through others. Neither can then be
// understood or changed without the other.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { getFeature } from '../lint-rules.js'

/** Features that already import each other. Don't add a pair, or a longer cycle through these. */
const KNOWN_CYCLES = [
  ['creatives', 'panels/companies'],
  ['creatives', 'panels/projects'],
  ['review', 'panels/routines'],
]

/** The imports between features, each with a file that contains it. */
const featureImports = new Map()
for (const name of readdirSync('src', { recursive: true, encoding: 'utf8' })) {
  const file = join('src', name)
  const from = getFeature(resolve(file))
  if (!from || !/(?<!\.test)\.tsx?$/.test(file)) continue
  for (const [, path] of readFileSync(file, 'utf8').matchAll(/(?:from |import[ (])'(\.[^']+)'/g)) {
    const to = getFeature(resolve(dirname(file), path))
    if (to && to !== from) featureImports.set(`${from} imports ${to}`, { from, to, file })
  }
}

const importEachOther = ([one, other]) =>
  featureImports.has(`${one} imports ${other}`) && featureImports.has(`${other} imports ${one}`)
const errors = KNOWN_CYCLES.filter((pair) => !importEachOther(pair)).map(
  (pair) =>
    `${pair.join(' and ')} no longer import each other. Remove them from KNOWN_CYCLES in check-import-cycles.mjs`,
)
const imports = [...featureImports.values()]
/** Whether a feature imports another one, directly or through others. */
function canReach(from, target, steps, seen = new Set()) {
  if (from === target) return true
  if (seen.has(from)) return false
  seen.add(from)
  return steps.some((step) => step.from === from && canReach(step.to, target, steps, seen))
}
for (const { from, to, file } of imports) {
  const isKnownCycle = KNOWN_CYCLES.some((pair) => pair.includes(from) && pair.includes(to))
  const steps = imports.filter((step) => !isKnownCycle || step.from !== to || step.to !== from)
  if (canReach(to, from, steps))
    errors.push(`${file}: ${from} imports ${to}, which imports ${from}`)
}

if (errors.length > 0) {
  console.error(errors.join('\n'))
  process.exit(1)
}
console.log(`${imports.length} imports between features, and no new cycle`)
