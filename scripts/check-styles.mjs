// Reads every style sheet: class names begin with qv-, and colours stand in the tokens alone.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { transform } from 'lightningcss'

const TOKENS = join('src', 'kit', 'styles', 'tokens.css')
const sheets = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.css'))
  .map((file) => join('src', file))

const complaints = sheets.flatMap((filename) => {
  const found = []
  const visitor = {
    Selector(selector) {
      for (const part of selector)
        if (part.type === 'class' && !part.name.startsWith('qv-')) found.push(`class .${part.name}`)
    },
    ...(filename !== TOKENS && {
      Color(colour) {
        if (colour.type !== 'currentcolor' && colour.alpha !== 0)
          found.push('a colour outside the tokens')
      },
    }),
  }
  transform({ filename, code: readFileSync(filename), visitor })
  return found.map((what) => `${filename}: ${what}`)
})

if (complaints.length > 0) {
  console.error(complaints.join('\n'))
  process.exit(1)
}
console.log(`${sheets.length} style sheets in order`)
