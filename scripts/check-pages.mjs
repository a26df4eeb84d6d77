// Checks that every file and every identifier in the documentation exists, apart from the ladders
// that it uses as an example. Files mentioned in comments must exist, too.
import { readdirSync, readFileSync } from 'node:fs'
import { join, sep } from 'node:path'

const within = (folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) =>
    join(folder, file).split(sep).join('/'),
  )
const places = [
  'borders.js',
  'package.json',
  ...['src', 'service', 'e2e', 'scripts'].flatMap(within),
]
const read = (file) => readFileSync(file, 'utf8')
const code = places.filter((file) => /\.(tsx?|js|json|css)$/.test(file)).map(read)
const known = new Set(code.flatMap((text) => text.match(/[\w-]+/g) ?? []))

const isThere = (name) =>
  /^\S+(\/\S+|\.(tsx?|m?js|css|md))$/.test(name)
    ? places.some((place) => `/${place}`.endsWith(`/${name}`))
    : (name.match(/[\w-]+/g) ?? []).every((word) => known.has(word))

const pages = ['ARCHITECTURE.md', ...places.filter((file) => file.endsWith('/README.md'))]
const complaints = pages.flatMap((page) =>
  [...read(page).matchAll(/^```.*?^```|`([^`]+)`/gms)]
    .map(([, name = '']) => name.replace(/\/<.*/, ''))
    .filter((name) => !/ladder/i.test(name) && !isThere(name))
    .map((name) => `${page}: there is no ${name}`),
)
const COMMENT = /^ *(?:\/\/|\/?\*).*|\/\*.*?\*\/| \/\/ .*/gm
const FILE = /(?<![\w.-])\w[\w/-]*(?:\.\w+)*\.(?:tsx?|m?js|css|md)\b/g
for (const place of places.filter((file) => /\.(tsx?|m?js|css)$/.test(file)))
  for (const name of (read(place).match(COMMENT) ?? []).flatMap((text) => text.match(FILE) ?? []))
    if (!isThere(name)) complaints.push(`${place}: there is no ${name}`)

if (complaints.length > 0) {
  console.error(complaints.join('\n'))
  process.exit(1)
}
console.log(`${pages.length} pages tell of what is there`)
