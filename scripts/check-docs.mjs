// Checks that every file and every identifier in the documentation exists, apart from the ladders
// that it uses as an example. Files mentioned in comments must exist, too.
import { readdirSync, readFileSync } from 'node:fs'
import { join, sep } from 'node:path'

const listFiles = (folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) =>
    join(folder, file).split(sep).join('/'),
  )
const files = [
  'lint-rules.js',
  'package.json',
  ...['src', 'service', 'e2e', 'scripts'].flatMap(listFiles),
]
const read = (file) => readFileSync(file, 'utf8')
const code = files.filter((file) => /\.(tsx?|js|json|css)$/.test(file)).map(read)
const words = new Set(code.flatMap((text) => text.match(/[\w-]+/g) ?? []))

const exists = (name) =>
  /^\S+(\/\S+|\.(tsx?|m?js|css|md))$/.test(name)
    ? files.some((file) => `/${file}`.endsWith(`/${name}`))
    : (name.match(/[\w-]+/g) ?? []).every((word) => words.has(word))

const documents = ['ARCHITECTURE.md', ...files.filter((file) => file.endsWith('/README.md'))]
const errors = documents.flatMap((document) =>
  [...read(document).matchAll(/^```.*?^```|`([^`]+)`/gms)]
    .flatMap(([text, name]) =>
      name ? name.replace(/\/<.*/, '') : (text.match(/\w+(?=\()/g) ?? []),
    )
    .filter((name) => !/ladder/i.test(name) && !exists(name))
    .map((name) => `${document}: ${name} doesn’t exist`),
)
const COMMENT = /^ *(?:\/\/|\/?\*).*|\/\*.*?\*\/| \/\/ .*/gm
const FILE = /(?<![\w.-])\w[\w/-]*(?:\.\w+)*\.(?:tsx?|m?js|css|md)\b/g
for (const file of files.filter((file) => /\.(tsx?|m?js|css)$/.test(file)))
  for (const name of (read(file).match(COMMENT) ?? []).flatMap((text) => text.match(FILE) ?? []))
    if (!exists(name)) errors.push(`${file}: ${name} doesn’t exist`)

if (errors.length > 0) {
  console.error(errors.join('\n'))
  process.exit(1)
}
console.log(`${documents.length} documents mention only what exists`)
