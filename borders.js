import { dirname, join, relative, sep } from 'node:path'

/** Layers from top to bottom. A file may import from its own layer and the layers below it. */
const ORDER = [
  'shell',
  'app',
  'chat files review settings home creatives publishing panels',
  'kit',
  'lib',
]
const FEATURES = ORDER[2].split(' ')
/** Layers within `kit`, from top to bottom. */
const KIT = ['gallery', 'ui', 'data', 'context', 'icons motion panels styles', 'page']

const place = (file) => relative(join(process.cwd(), 'src'), file).split(sep)
const rank = (name, order = ORDER) => order.findIndex((layer) => layer.split(' ').includes(name))
/** A feature is a top-level folder, or a single panel in `panels`. */
const featureOf = ([top, name]) => (top === 'panels' ? `${top}/${name}` : top)
/** Returns the feature that a file belongs to, or null for code that all features share. */
export function featureAt(file) {
  const at = place(file)
  return FEATURES.includes(at[0]) ? featureOf(at) : null
}

const kitComplaint = (from, to) =>
  rank(to[1], KIT) < rank(from[1], KIT) && !from.at(-1).endsWith('.gallery.tsx')
    ? `kit/${from[1]} may not import kit/${to[1]}.`
    : null

function complaint(from, to) {
  const [fromTop] = from
  const [toTop] = to
  if (rank(fromTop) < 0 || rank(toTop) < 0) return null
  if (rank(toTop) < rank(fromTop))
    return `${fromTop} may not import ${toTop}: what it needs arrives as props, or through its host.`
  if (fromTop === 'kit' && toTop === 'kit') return kitComplaint(from, to)
  if (featureOf(from) === featureOf(to) || !FEATURES.includes(toTop)) return null
  const rest = to.slice(toTop === 'panels' ? 2 : 1).join('/')
  const entry = fromTop === 'app' ? /^index\.tsx?$|(^|\/)(panel|dialog)\.ts$/ : /^index\.tsx?$/
  return entry.test(rest) ? null : `Use ${featureOf(to)} through its index.ts.`
}

const STORE =
  'useStore (kit/data) reads a store: it compares what is picked, and draws again only when that changes.'

const borders = {
  create(context) {
    const from = place(context.filename)
    const check = (node) => {
      const source = node.source?.value
      if (typeof source !== 'string') return
      if (/^zustand($|\/react)/.test(source)) context.report({ node, message: STORE })
      if (!source.startsWith('.')) return
      const message = complaint(from, place(join(dirname(context.filename), source)))
      if (message) context.report({ node, message })
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    }
  },
}

/**
 * Messages for code that features must not write themselves, because a mistake could harm users.
 * The kit has a safe version of each.
 */
const MARKUP =
  'Markup (kit/ui) shows what others wrote, cleaned by a createSanitizer; PaperFrame whole pages.'
const LINK =
  'OutsideLink and ButtonLink (kit/ui) lead to other websites, and to safe addresses alone.'
const REQUEST =
  'createClient (lib/http) sends it: with the page’s token, a time limit and words for failures.'
const MOTION = 'scrollMotion (kit/motion) says how, since people may ask for less motion.'
const NUMBER = 'NumberField and NumberInput (kit/ui) read numbers: browsers make 8450 of “84,50”.'

const NAMELESS =
  'An icon alone says nothing to whoever listens: IconButton (kit/ui) has a `label`, and shows it as a hint.'

const WAY_BACK =
  'The browser’s Back presses ways back, and Android’s: `icon="back"` or `data-qv-way-back` marks them.'

/**
 * Whether a button navigates back: it says "Back to plans" or "‹ All plans", or has a left arrow
 * that isn't for paging or moving.
 */
const leadsBack = (button) =>
  /[>"'`]\s*(Back( to (?!top\b)|\s*[<"'`])|[‹←])/.test(button) ||
  (/<(Arrow|Chevron)Left\b/.test(button) && !/label=["{`]+(Previous|Move)\b/.test(button))

const isVariable = (value) => /^(Identifier|MemberExpression)$/.test(value?.expression?.type)

/** Whether a button has neither text nor a label, which spread props may contain. */
const isNameless = ({ openingElement: { name, attributes }, children }) =>
  /^(Button|ButtonLink|OutsideLink|button)$/.test(name.name) &&
  children.every((child) => child.type === 'JSXText' && child.value.trim() === '') &&
  !attributes.some((each) => !each.name || /^(aria-label|children)/.test(each.name.name))

const harmless = {
  create(context) {
    const [top] = place(context.filename)
    if (top !== 'app' && !FEATURES.includes(top)) return {}
    const report = (node, message) => context.report({ node, message })
    return {
      JSXAttribute(node) {
        const { name, value, parent } = node
        if (name.name === 'dangerouslySetInnerHTML') report(node, MARKUP)
        if (name.name === 'target' && value?.value === '_blank') report(node, LINK)
        if (name.name === 'type' && value?.value === 'number') report(node, NUMBER)
        if (name.name === 'href' && parent.name.name === 'a' && isVariable(value))
          report(node, LINK)
      },
      JSXElement(node) {
        if (isNameless(node)) report(node, NAMELESS)
        if (!/[Bb]utton$/.test(node.openingElement.name.name)) return
        const button = context.sourceCode.getText(node)
        if (leadsBack(button) && !/data-qv-way-back|icon="back"/.test(button))
          report(node, WAY_BACK)
      },
      CallExpression(node) {
        const { name, property } = node.callee
        if ((name ?? property?.name) === 'fetch') report(node, REQUEST)
      },
      Literal(node) {
        if (node.value === 'smooth') report(node, MOTION)
      },
    }
  },
}

const ASLEEP =
  'It would run wherever the kit is used, and stay in every page: let a function do it that is called.'

/**
 * Disallows function calls at the top level of modules. The build can drop modules that a page
 * doesn't use only if loading them has no side effects.
 */
const asleep = {
  create(context) {
    const [top, ...rest] = place(context.filename)
    const isStart = /^styles\/index\.ts$|\.(test|gallery)\.tsx?$|^gallery\//.test(rest.join('/'))
    if (!['kit', 'lib'].includes(top) || isStart) return {}
    return {
      Program({ body }) {
        for (const node of body)
          if (node.expression?.type === 'CallExpression') context.report({ node, message: ASLEEP })
      },
    }
  },
}

/**
 * Messages for code that features used to write by hand. Each names the helper that does it now.
 */
const ONCE = 'createOnce in lib/retryIds sends it, and gives it the same id while it is the same.'
const OUTDATED =
  'useAction loads anew what is on screen after a 409. Where more is to be done, ask isConflict.'
const CLOSES =
  'Whoever types on while this runs would lose it: close the form in `onSaved`, which useForm takes.'
const REFUSED = 'What answers a press is a Refusal, which comes into view.'

const WRITTEN =
  'formatCount and plural (lib/text), formatMoney (lib/money), formatDay and formatMoment (lib/time) write it, also what isn’t there.'

const UNREAD =
  'The service may send null, or nothing: `read: record({ … })` (lib/read) makes an answer safe, and gives its type.'
const PAST_FORM =
  'What is typed while this runs would be lost: `form.submit` (useForm) or `unsaved.save` sends it.'
const COLOUR =
  'It would stay as it is in every theme: a class takes its colours from kit/styles/tokens.css.'

/**
 * Returns the first call to one of the functions in `names` within a node. Doesn't search inside
 * calls of methods that match `people`.
 */
function findCall(node, names, holders = /^$/) {
  if (node?.type === 'CallExpression') {
    if (names.includes(node.callee.name)) return node
    if (holders.test(node.callee.property?.name)) return undefined
  }
  const parts = Object.entries(node ?? {}).filter(([name]) => name !== 'parent')
  for (const part of parts.flatMap(([, value]) => value)) {
    const found = typeof part?.type === 'string' ? findCall(part, names, holders) : undefined
    if (found) return found
  }
  return undefined
}

const CLOSERS = ['onClose', 'onCancel', 'close']

/**
 * Whether a cast gives a type to unchecked data from the service: `answer['ladder'] as Ladder`,
 * `ladders as Ladder[]`, `(await request('')) as Answer`.
 */
function isUnread({ expression, typeAnnotation: type }) {
  const { elementType = type } = type.typeAnnotation ?? type
  if (elementType.type !== 'TSTypeReference' || elementType.typeName.name === 'Record') return false
  if (expression.type === 'AwaitExpression') return true
  if (expression.type === 'MemberExpression' && expression.property.type === 'Literal') return true
  return elementType !== type && /^(Identifier|MemberExpression)$/.test(expression.type)
}

const isColour = (value) =>
  typeof value === 'string' &&
  /#[\da-f]{3,8}\b|\b(rgb|hsl|oklch)a?\(|\b(white|black|gr[ae]y|red|green|blue|orange)\b/i.test(
    value,
  )

/**
 * Whether an error notice can be dismissed but not retried. Such a notice reports a failed click,
 * which is what `Refusal` is for.
 */
function isSentAway({ name, attributes }) {
  const has = (wanted) => attributes.some((each) => each.name?.name === wanted)
  const isError = attributes.some((each) => each.value?.value === 'error')
  return name.name === 'Notice' && isError && has('onDismiss') && !has('onRetry')
}

const isOfPress = ({ expression }) =>
  expression?.type === 'MemberExpression' &&
  ['form', 'action'].includes(expression.object.name) &&
  expression.property.name === 'error'

const byHand = {
  create(context) {
    const [top] = place(context.filename)
    const isPlain = !FEATURES.includes(top) || top === 'chat'
    if (isPlain || /\.test\.tsx?$/.test(context.filename)) return {}
    /**
     * Functions from the panel's own modules that write to the service, recognized by their names.
     */
    const senders = []
    const functions = new Map()
    return {
      ImportDeclaration({ source, specifiers }) {
        const names = specifiers.map(({ local }) => local.name)
        if (/^\.(?!.*\/(kit|lib)\/)/.test(source.value))
          senders.push(...names.filter((name) => /^(add|create|save|send|update)[A-Z]/.test(name)))
      },
      VariableDeclarator({ id, init }) {
        if (id.type === 'Identifier') functions.set(id.name, init)
      },
      FunctionDeclaration(node) {
        if (node.id) functions.set(node.id.name, node)
      },
      JSXAttribute({ name, value }) {
        const handler = value?.expression
        if (name.name === 'onSubmit') {
          const sent = functions.get(handler?.name) ?? handler
          const call = findCall(sent, senders, /^(save|submit)$/)
          if (call) context.report({ node: call, message: PAST_FORM })
        }
        if (name.name === 'style')
          for (const { value: set } of handler?.properties ?? [])
            for (const part of [set, set?.consequent, set?.alternate])
              if (isColour(part?.value)) context.report({ node: part, message: COLOUR })
      },
      TSAsExpression(node) {
        if (isUnread(node)) context.report({ node, message: UNREAD })
      },
      Literal(node) {
        if (/^x-client-request-id$/i.test(node.value)) context.report({ node, message: ONCE })
      },
      BinaryExpression(node) {
        if (node.right.value === 409) context.report({ node, message: OUTDATED })
      },
      MemberExpression(node) {
        if (/^toLocale(Date|Time)?String$/.test(node.property.name))
          context.report({ node, message: WRITTEN })
      },
      CallExpression(node) {
        const closing = node.callee.name === 'useForm' && findCall(node.arguments[1], CLOSERS)
        if (closing) context.report({ node: closing, message: CLOSES })
      },
      JSXElement(node) {
        const isNotice = node.openingElement.name.name === 'Notice'
        if ((isNotice && node.children.some(isOfPress)) || isSentAway(node.openingElement))
          context.report({ node, message: REFUSED })
      },
    }
  },
}

const FORGETFUL =
  'Whoever types on while this runs makes another one with the next press: `createsRecord: true` lets the fields rest, and `createsRecord: false` says that the form goes on as the editor of what it has made.'

/**
 * Index of the argument that saves, in `useForm(record, save, options)` and
 * `useVersionedForm(record, valuesOf, save, options)`.
 */
const SAVES = { useForm: 1, useVersionedForm: 2 }

/**
 * Requires the option `createsRecord` for forms that create a record. It decides what happens to text that
 * is typed during the save.
 */
const adds = {
  create(context) {
    const makers = []
    const forms = []
    const functions = new Map()
    return {
      ImportDeclaration({ source, specifiers }) {
        const names = specifiers.map(({ local }) => local.name)
        if (/^\.(?!.*\/(kit|lib)\/)/.test(source.value))
          makers.push(...names.filter((name) => /^(add|create|send|submit)[A-Z]/.test(name)))
      },
      VariableDeclarator({ id, init }) {
        if (id.type === 'Identifier') functions.set(id.name, init)
      },
      FunctionDeclaration(node) {
        if (node.id) functions.set(node.id.name, node)
      },
      CallExpression(node) {
        if (node.callee.name in SAVES) forms.push(node)
      },
      'Program:exit'() {
        for (const { callee, arguments: given } of forms) {
          const [save, options] = given.slice(SAVES[callee.name])
          const says = options?.properties?.some(({ key }) => key?.name === 'createsRecord')
          const call = !says && findCall(functions.get(save?.name) ?? save, makers)
          if (call) context.report({ node: call, message: FORGETFUL })
        }
      },
    }
  },
}

export default {
  meta: { name: 'qv' },
  rules: { borders, harmless, asleep, 'by-hand': byHand, adds },
}
