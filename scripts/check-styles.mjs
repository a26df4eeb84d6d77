// Checks all style sheets:
// - Class names begin with `qv-` and belong to one sheet and one feature.
// - Colors are defined only in the tokens.
// - Transitions respect the setting for reduced motion.
// - Every variable that is read is set somewhere.
// - Every name is used here or listed in scripts/agreed.mjs.
// - No style of the whole page depends on its content.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { transform } from 'lightningcss'
import { featureAt } from '../borders.js'
import { strayNames } from './agreed.mjs'

const TOKENS = join('src', 'kit', 'styles', 'tokens.css')
const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(css|tsx?)$/.test(file))
  .map((file) => join('src', file))
const texts = new Map(files.map((file) => [file, readFileSync(file, 'utf8')]))
const sheets = files.filter((file) => file.endsWith('.css'))

const set = new Set([...texts.values()].flatMap((text) => text.match(/(?<!var\(\s*)--qv-[\w-]+/g)))
const unset = (text) =>
  [...text.matchAll(/var\(\s*(--qv-[\w-]+)\s*\)/g)]
    .filter(([, name]) => !set.has(name))
    .map(([, name]) => `${name} is set nowhere`)

const classesOf = (selector) =>
  selector.flatMap((part) =>
    part.type === 'class' ? [part.name] : (part.selectors ?? []).flatMap(classesOf),
  )
const kindsOf = (selector) =>
  selector.flatMap(({ kind, selectors = [] }) => [kind, ...selectors.flatMap(kindsOf)])
/** Safari doesn't update selectors with `:has()` and `:not(:hover)` when the pointer moves. */
const staysUnseen = (selector) =>
  kindsOf(selector).includes('has') &&
  selector.some(
    ({ kind, selectors }) => kind === 'not' && selectors.flatMap(kindsOf).includes('hover'),
  )
/**
 * The style sheet that each class belongs to. A rule for a class alone applies wherever the class
 * is used, so only one sheet may have it.
 */
const sheetOf = new Map()
/**
 * Returns the classes that a selector begins with. They belong to the sheet, which may style any
 * element inside them.
 */
function leadingClasses(selector) {
  for (const { type, name, selectors = [] } of selector) {
    if (type === 'nesting') return []
    if (type === 'class') return [name]
    const found = selectors.flatMap(leadingClasses)
    if (found.length > 0) return found
  }
  return []
}
/**
 * The features that use each class. A style sheet is loaded with its feature and then stays, so a
 * class shared by two features would depend on what the user has opened before.
 */
const homesOf = new Map()
function settle(name, file) {
  const homes = homesOf.get(name) ?? new Set()
  homesOf.set(name, homes.add(featureAt(file)))
}
function borrowed() {
  for (const [file, text] of texts)
    if (!file.endsWith('.css') && featureAt(file))
      for (const [name] of text.matchAll(/(?<![\w/-])qv-[\w-]+/g))
        if (homesOf.has(name)) settle(name, file)
  return [...homesOf]
    .filter(([, homes]) => homes.size > 1 && !homes.has(null))
    .map(([name, homes]) => `the class .${name} is used by ${[...homes].join(' and ')}`)
}
const isOwn = (name) => /^(qv-|wb-title-|event-color$)/.test(name)

/**
 * Matches `:has()` on the page itself, with which browsers recompute the styles of the whole page
 * on every keystroke.
 */
const WATCHES_PAGE = /(?<![\w.#-])(?::root|html|body)(?![\w-])[^\s>+~,{]*:has\([^{]*/g

/**
 * Whether a selector ends in `~ *` without naming a parent. It applies to all elements of the page,
 * so inserting one would restyle all siblings after it.
 */
const asksAllSiblings = (selector) => {
  const steps = selector.flatMap(({ type, value }) => (type === 'combinator' ? value : []))
  return (
    selector.at(-1)?.type === 'universal' &&
    steps.at(-1) === 'later-sibling' &&
    !steps.some((step) => step === 'child' || step === 'descendant')
  )
}

function faultsIn(filename, text) {
  const found = []
  const visitor = {
    Selector(selector) {
      for (const name of classesOf(selector))
        if (!isOwn(name)) found.push(`the class .${name} is not ours`)
      if (staysUnseen(selector))
        found.push(':not(:hover) and :has() in one selector: say what holds with :hover')
    },
    Rule: {
      style({ value: { selectors } }) {
        for (const name of selectors.flatMap(leadingClasses)) settle(name, filename)
        for (const [{ type, name }, ...rest] of selectors) {
          if (type !== 'class' || rest.length > 0) continue
          const known = sheetOf.get(name) ?? filename
          if (known !== filename) found.push(`the class .${name} belongs to ${known}`)
          sheetOf.set(name, known)
        }
      },
    },
    DashedIdent(name) {
      if (!isOwn(name.slice(2))) found.push(`the name ${name} is not ours`)
    },
  }
  // Compiled for browsers without nesting, each selector is complete.
  const targets = { chrome: 100 << 16 }
  const { code } = transform({ filename, code: Buffer.from(text), visitor, targets })
  for (const [selector] of code.toString().matchAll(WATCHES_PAGE))
    found.push(
      `${selector.trim()} styles the whole page anew with each letter: give :has() to what is near`,
    )
  const Selector = (selector) => {
    if (asksAllSiblings(selector))
      found.push('a selector that ends in "~ *" says in which parent: ".parent > .child ~ *"')
  }
  transform({ filename, code, visitor: { Selector } })
  return new Set(found)
}

/**
 * Finds declarations with a fixed color or transition, which would ignore the theme or the setting
 * for reduced motion.
 */
function* fixed(file, text) {
  const sheet = text.replace(/\/\*.*?\*\//gs, (comment) => comment.replace(/[^\n]/g, ' '))
  for (const { 0: declaration, index } of sheet.matchAll(/[\w-]+\s*:[^;{}]+(?=[;}])/g)) {
    const wrong = new Set()
    const colour = () => {
      if (file !== TOKENS) wrong.add(`colours come from the variables of ${TOKENS}`)
    }
    const visitor = {
      Declaration: {
        transition({ value }) {
          // A transition that contains a variable isn't parsed.
          if (Array.isArray(value) && value.some(({ duration }) => duration.value > 0))
            wrong.add('a transition takes var(--qv-motion): people may ask for less of it')
        },
      },
      // System colors and `currentColor` follow the theme, and `transparent` isn't a color.
      Color({ type, alpha }) {
        if (type === 'rgb' ? alpha > 0 : !['currentcolor', undefined].includes(type)) colour()
      },
      // In a declaration with a variable, color names are parsed as plain identifiers.
      Token: {
        ident({ value }) {
          if (/^(white|black|gr[ae]y|red)$/.test(value)) colour()
        },
      },
    }
    transform({
      filename: '',
      code: Buffer.from(`a{${declaration}}`),
      errorRecovery: true,
      visitor,
    })
    const line = text.slice(0, index).split('\n').length
    for (const why of wrong) yield `${file}:${line}: ${declaration.replace(/\s+/g, ' ')}: ${why}`
  }
}

const complaints = [...texts].flatMap(([file, text]) => {
  const isSheet = file.endsWith('.css')
  return [
    ...[...unset(text), ...(isSheet ? faultsIn(file, text) : [])].map((it) => `${file}: ${it}`),
    ...(isSheet ? fixed(file, text) : []),
  ]
})
const tests = readdirSync('e2e', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.ts'))
  .map((file) => join('e2e', file))
complaints.push(
  ...borrowed(),
  ...strayNames([...texts, ...tests.map((file) => [file, readFileSync(file, 'utf8')])]),
)
if (complaints.length > 0) {
  console.error(complaints.join('\n'))
  process.exit(1)
}
console.log(`${sheets.length} style sheets in order`)
