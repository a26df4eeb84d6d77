// Checks all style sheets:
// - Class names begin with `qv-` and belong to one sheet and one feature.
// - Colors are defined only in the tokens.
// - Transitions respect the setting for reduced motion.
// - Every variable that is read is set somewhere.
// - Every name is used here or listed in scripts/external-names.mjs.
// - No style of the whole page depends on its content.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { transform } from 'lightningcss'
import { getFeature } from '../lint-rules.js'
import { findUnusedNames } from './external-names.mjs'

const TOKENS = join('src', 'kit', 'styles', 'tokens.css')
const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(css|tsx?)$/.test(file))
  .map((file) => join('src', file))
const texts = new Map(files.map((file) => [file, readFileSync(file, 'utf8')]))
const sheets = files.filter((file) => file.endsWith('.css'))

const setVariables = new Set(
  [...texts.values()].flatMap((text) => text.match(/(?<!var\(\s*)--qv-[\w-]+/g)),
)
const findUnsetVariables = (text) =>
  [...text.matchAll(/var\(\s*(--qv-[\w-]+)\s*\)/g)]
    .filter(([, name]) => !setVariables.has(name))
    .map(([, name]) => `${name} is never set`)

const getClasses = (selector) =>
  selector.flatMap((part) =>
    part.type === 'class' ? [part.name] : (part.selectors ?? []).flatMap(getClasses),
  )
const getSelectorKinds = (selector) =>
  selector.flatMap(({ kind, selectors = [] }) => [kind, ...selectors.flatMap(getSelectorKinds)])
/** Safari doesn't update selectors with both `:has()` and `:not(:hover)` when the pointer moves. */
const mixesHasWithNotHover = (selector) =>
  getSelectorKinds(selector).includes('has') &&
  selector.some(
    ({ kind, selectors }) =>
      kind === 'not' && selectors.flatMap(getSelectorKinds).includes('hover'),
  )
/**
 * The style sheet that each class belongs to. A rule for a class alone applies wherever the class
 * is used, so only one sheet may have it.
 */
const sheetByClass = new Map()
/**
 * Returns the classes that a selector begins with. They belong to the sheet, which may style any
 * element inside them.
 */
function getFirstClasses(selector) {
  for (const { type, name, selectors = [] } of selector) {
    if (type === 'nesting') return []
    if (type === 'class') return [name]
    const found = selectors.flatMap(getFirstClasses)
    if (found.length > 0) return found
  }
  return []
}
/**
 * The features that use each class. A style sheet is loaded with its feature and then stays, so a
 * class shared by two features would depend on what the user has opened before.
 */
const featuresByClass = new Map()
function recordFeature(name, file) {
  const features = featuresByClass.get(name) ?? new Set()
  featuresByClass.set(name, features.add(getFeature(file)))
}
function findSharedClasses() {
  for (const [file, text] of texts)
    if (!file.endsWith('.css') && getFeature(file))
      for (const [name] of text.matchAll(/(?<![\w/-])qv-[\w-]+/g))
        if (featuresByClass.has(name)) recordFeature(name, file)
  return [...featuresByClass]
    .filter(([, features]) => features.size > 1 && !features.has(null))
    .map(([name, features]) => `the class .${name} is used by ${[...features].join(' and ')}`)
}
const hasValidPrefix = (name) => /^(qv-|wb-title-|event-color$)/.test(name)

/**
 * Matches `:has()` on the page itself, with which browsers recompute the styles of the whole page
 * on every keystroke.
 */
const HAS_ON_PAGE = /(?<![\w.#-])(?::root|html|body)(?![\w-])[^\s>+~,{]*:has\([^{]*/g

/**
 * Whether a selector ends in `~ *` without naming a parent. It applies to all elements of the page,
 * so inserting one would restyle all siblings after it.
 */
const matchesAllSiblings = (selector) => {
  const steps = selector.flatMap(({ type, value }) => (type === 'combinator' ? value : []))
  return (
    selector.at(-1)?.type === 'universal' &&
    steps.at(-1) === 'later-sibling' &&
    !steps.some((step) => step === 'child' || step === 'descendant')
  )
}

function checkSheet(filename, text) {
  const errors = []
  const visitor = {
    Selector(selector) {
      for (const name of getClasses(selector))
        if (!hasValidPrefix(name)) errors.push(`the class .${name} has to begin with qv-`)
      if (mixesHasWithNotHover(selector))
        errors.push(
          'Safari doesn’t update selectors with both :has() and :not(:hover): write a rule for :hover instead',
        )
    },
    Rule: {
      style({ value: { selectors } }) {
        for (const name of selectors.flatMap(getFirstClasses)) recordFeature(name, filename)
        for (const [{ type, name }, ...rest] of selectors) {
          if (type !== 'class' || rest.length > 0) continue
          const sheet = sheetByClass.get(name) ?? filename
          if (sheet !== filename) errors.push(`the class .${name} belongs to ${sheet}`)
          sheetByClass.set(name, sheet)
        }
      },
    },
    DashedIdent(name) {
      if (!hasValidPrefix(name.slice(2)))
        errors.push(`the variable ${name} has to begin with --qv-`)
    },
  }
  // Compiled for browsers without nesting, each selector is complete.
  const targets = { chrome: 100 << 16 }
  const { code } = transform({ filename, code: Buffer.from(text), visitor, targets })
  for (const [selector] of code.toString().matchAll(HAS_ON_PAGE))
    errors.push(
      `${selector.trim()} makes browsers recompute the whole page on each keystroke: use :has() on an element closer to the content`,
    )
  const Selector = (selector) => {
    if (matchesAllSiblings(selector))
      errors.push('a selector that ends in "~ *" has to name the parent: ".parent > .child ~ *"')
  }
  transform({ filename, code, visitor: { Selector } })
  return new Set(errors)
}

/**
 * Finds declarations with a fixed color or transition, which would ignore the theme or the setting
 * for reduced motion.
 */
function* findFixedValues(file, text) {
  const sheet = text.replace(/\/\*.*?\*\//gs, (comment) => comment.replace(/[^\n]/g, ' '))
  for (const { 0: declaration, index } of sheet.matchAll(/[\w-]+\s*:[^;{}]+(?=[;}])/g)) {
    const messages = new Set()
    const reportColor = () => {
      if (file !== TOKENS) messages.add(`use a color variable from ${TOKENS}`)
    }
    const visitor = {
      Declaration: {
        transition({ value }) {
          // A transition that contains a variable isn't parsed.
          if (Array.isArray(value) && value.some(({ duration }) => duration.value > 0))
            messages.add(
              'use var(--qv-motion) for transitions, which respects the setting for reduced motion',
            )
        },
      },
      // System colors and `currentColor` follow the theme, and `transparent` isn't a color.
      Color({ type, alpha }) {
        if (type === 'rgb' ? alpha > 0 : !['currentcolor', undefined].includes(type)) reportColor()
      },
      // In a declaration with a variable, color names are parsed as plain identifiers.
      Token: {
        ident({ value }) {
          if (/^(white|black|gr[ae]y|red)$/.test(value)) reportColor()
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
    for (const message of messages)
      yield `${file}:${line}: ${declaration.replace(/\s+/g, ' ')}: ${message}`
  }
}

const errors = [...texts].flatMap(([file, text]) => {
  const isSheet = file.endsWith('.css')
  return [
    ...[...findUnsetVariables(text), ...(isSheet ? checkSheet(file, text) : [])].map(
      (error) => `${file}: ${error}`,
    ),
    ...(isSheet ? findFixedValues(file, text) : []),
  ]
})
const tests = readdirSync('e2e', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.ts'))
  .map((file) => join('e2e', file))
errors.push(
  ...findSharedClasses(),
  ...findUnusedNames([...texts, ...tests.map((file) => [file, readFileSync(file, 'utf8')])]),
)
if (errors.length > 0) {
  console.error(errors.join('\n'))
  process.exit(1)
}
console.log(`${sheets.length} style sheets are valid`)
