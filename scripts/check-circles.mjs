// Fails if two features import each other, directly or through others. Neither can then be
// understood or changed without the other.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { featureAt } from '../borders.js'

/** Features that already import each other. Don't add a pair, or a longer cycle through these. */
const KNOWN = [
  ['creatives', 'panels/companies'],
  ['creatives', 'panels/projects'],
  ['review', 'panels/routines'],
]

/** The imports between features, each with a file that contains it. */
const uses = new Map()
for (const name of readdirSync('src', { recursive: true, encoding: 'utf8' })) {
  const file = join('src', name)
  const from = featureAt(resolve(file))
  if (!from || !/(?<!\.test)\.tsx?$/.test(file)) continue
  for (const [, path] of readFileSync(file, 'utf8').matchAll(/(?:from |import[ (])'(\.[^']+)'/g)) {
    const to = featureAt(resolve(dirname(file), path))
    if (to && to !== from) uses.set(`${from} uses ${to}`, { from, to, file })
  }
}

const needEachOther = ([one, other]) =>
  uses.has(`${one} uses ${other}`) && uses.has(`${other} uses ${one}`)
const complaints = KNOWN.filter((pair) => !needEachOther(pair)).map(
  (pair) => `${pair.join(' and ')} no longer need each other: take them out of check-circles.mjs`,
)
const imports = [...uses.values()]
function reaches(from, wanted, ways, seen = new Set()) {
  if (from === wanted) return true
  if (seen.has(from)) return false
  seen.add(from)
  return ways.some((use) => use.from === from && reaches(use.to, wanted, ways, seen))
}
for (const { from, to, file } of imports) {
  const isKnown = KNOWN.some((pair) => pair.includes(from) && pair.includes(to))
  const ways = imports.filter((use) => !isKnown || use.from !== to || use.to !== from)
  if (reaches(to, from, ways))
    complaints.push(`${file}: ${from} uses ${to}, which needs ${from} itself`)
}

if (complaints.length > 0) {
  console.error(complaints.join('\n'))
  process.exit(1)
}
console.log(`${imports.length} ways between features, and no new circle`)
