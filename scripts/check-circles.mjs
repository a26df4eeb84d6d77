// Features use each other one way: two that need each other can be neither read nor changed alone.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { featureAt } from '../borders.js'

/** Each closes a circle. There is to be no fourth. */
const KNOWN = [
  'creatives uses panels/companies',
  'creatives uses panels/projects',
  'review uses panels/routines',
]

/** What each feature uses, and a file that does. */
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

const complaints = KNOWN.filter((use) => !uses.delete(use)).map(
  (use) => `“${use}” no longer holds: take it out of scripts/check-circles.mjs`,
)
const imports = [...uses.values()]
function reaches(from, wanted, seen = new Set()) {
  if (from === wanted) return true
  if (seen.has(from)) return false
  seen.add(from)
  return imports.some((use) => use.from === from && reaches(use.to, wanted, seen))
}
for (const { from, to, file } of imports)
  if (reaches(to, from)) complaints.push(`${file}: ${from} uses ${to}, which needs ${from} itself`)

if (complaints.length > 0) {
  console.error(complaints.join('\n'))
  process.exit(1)
}
console.log(`${imports.length} ways between features, and no new circle`)
