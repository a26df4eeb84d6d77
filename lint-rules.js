// Lint rules of this project. Each message says what to use instead.
import { dirname, join, relative, sep } from 'node:path'

/** Layers from top to bottom. A file may import from its own layer and the layers below it. */
const LAYERS = [
  'shell',
  'app',
  'chat files review settings home creatives publishing panels',
  'kit',
  'lib',
]
const FEATURES = LAYERS[2].split(' ')
/** Layers within `kit`, from top to bottom. */
const KIT_LAYERS = ['gallery', 'ui', 'data', 'context', 'icons motion panels styles', 'page']

/** Returns the folders of a file below `src`, and its name. */
const getPathParts = (file) => relative(join(process.cwd(), 'src'), file).split(sep)

const getLayer = (folder, layers = LAYERS) =>
  layers.findIndex((layer) => layer.split(' ').includes(folder))

/** A feature is a top-level folder, or a single panel in `panels`. */
const getFeatureName = ([top, name]) => (top === 'panels' ? `${top}/${name}` : top)

/** Returns the feature that a file belongs to, or null for code that all features share. */
export function getFeature(file) {
  const parts = getPathParts(file)
  return FEATURES.includes(parts[0]) ? getFeatureName(parts) : null
}

/** Returns why one file may not import another, or null if it may. */
function findImportError(from, to) {
  const [fromTop] = from
  const [toTop] = to
  if (getLayer(fromTop) < 0 || getLayer(toTop) < 0) return null
  if (getLayer(toTop) < getLayer(fromTop))
    return `${fromTop} can't import from ${toTop}, which is a higher layer. Pass what it needs as props, or use the panel's host.`
  if (fromTop === 'kit' && toTop === 'kit') {
    const isUpward = getLayer(to[1], KIT_LAYERS) < getLayer(from[1], KIT_LAYERS)
    return isUpward && !from.at(-1).endsWith('.gallery.tsx')
      ? `kit/${from[1]} can't import from kit/${to[1]}, which is a higher layer.`
      : null
  }
  if (getFeatureName(from) === getFeatureName(to) || !FEATURES.includes(toTop)) return null
  const path = to.slice(toTop === 'panels' ? 2 : 1).join('/')
  const entryFiles = fromTop === 'app' ? /^index\.tsx?$|(^|\/)(panel|dialog)\.ts$/ : /^index\.tsx?$/
  return entryFiles.test(path) ? null : `Import ${getFeatureName(to)} through its index.ts.`
}

const USE_STORE =
  'Use useStore from kit/data. It re-renders a component only if the selected values have changed.'

const importDirection = {
  create(context) {
    const from = getPathParts(context.filename)
    const checkImport = (node) => {
      const source = node.source?.value
      if (typeof source !== 'string') return
      if (/^zustand($|\/react)/.test(source)) context.report({ node, message: USE_STORE })
      if (!source.startsWith('.')) return
      const to = getPathParts(join(dirname(context.filename), source))
      const message = findImportError(from, to)
      if (message) context.report({ node, message })
    }
    return {
      ImportDeclaration: checkImport,
      ExportNamedDeclaration: checkImport,
      ExportAllDeclaration: checkImport,
      ImportExpression: checkImport,
    }
  },
}

const USE_SANITIZED_HTML =
  'Use SanitizedHtml from kit/ui, which removes scripts, or HtmlDocumentFrame for whole pages.'
const USE_LINK =
  'Use NewTabLink or ButtonLink from kit/ui. They open other websites safely, and only safe addresses.'
const USE_CLIENT =
  'Use createHttpClient from lib/http. It adds the token, a time limit and error messages.'
const USE_SCROLL_BEHAVIOR =
  'Use getScrollBehavior from kit/motion, which respects the setting for reduced motion.'
const USE_NUMBER_FIELD =
  'Use NumberField or NumberInput from kit/ui. Browsers read "84,50" as 8450 in some languages.'
const ADD_LABEL =
  'Screen readers need a name for a button with only an icon. Use IconButton from kit/ui with a `label`.'
const MARK_BACK_BUTTON =
  'Mark back buttons with `icon="back"` or `data-qv-way-back`. The Back buttons of browsers and Android click them.'

/**
 * Whether a button navigates back: it says "Back to plans" or "‹ All plans", or has a left arrow
 * that isn't for paging or moving.
 */
const isBackButton = (button) =>
  /[>"'`]\s*(Back( to (?!top\b)|\s*[<"'`])|[‹←])/.test(button) ||
  (/<(Arrow|Chevron)Left\b/.test(button) && !/label=["{`]+(Previous|Move)\b/.test(button))

const isVariable = (value) => /^(Identifier|MemberExpression)$/.test(value?.expression?.type)

/** Whether a button has neither text nor a label. Spread props may contain one. */
const hasNoName = ({ openingElement: { name, attributes }, children }) =>
  /^(Button|ButtonLink|NewTabLink|button)$/.test(name.name) &&
  children.every((child) => child.type === 'JSXText' && child.value.trim() === '') &&
  !attributes.some((each) => !each.name || /^(aria-label|children)/.test(each.name.name))

/** Disallows what could harm users if a feature gets it wrong. The kit has a safe version of each. */
const useSafeVersion = {
  create(context) {
    const [top] = getPathParts(context.filename)
    if (top !== 'app' && !FEATURES.includes(top)) return {}
    const report = (node, message) => context.report({ node, message })
    return {
      JSXAttribute(node) {
        const { name, value, parent } = node
        if (name.name === 'dangerouslySetInnerHTML') report(node, USE_SANITIZED_HTML)
        if (name.name === 'target' && value?.value === '_blank') report(node, USE_LINK)
        if (name.name === 'type' && value?.value === 'number') report(node, USE_NUMBER_FIELD)
        if (name.name === 'href' && parent.name.name === 'a' && isVariable(value))
          report(node, USE_LINK)
      },
      JSXElement(node) {
        if (hasNoName(node)) report(node, ADD_LABEL)
        if (!/[Bb]utton$/.test(node.openingElement.name.name)) return
        const button = context.sourceCode.getText(node)
        if (isBackButton(button) && !/data-qv-way-back|icon="back"/.test(button))
          report(node, MARK_BACK_BUTTON)
      },
      CallExpression(node) {
        const { name, property } = node.callee
        if ((name ?? property?.name) === 'fetch') report(node, USE_CLIENT)
      },
      Literal(node) {
        if (node.value === 'smooth') report(node, USE_SCROLL_BEHAVIOR)
      },
    }
  },
}

const MOVE_INTO_FUNCTION =
  'Move this call into a function. At the top level, it runs in every page that imports the module, and the build can never drop the module.'

/**
 * Disallows function calls at the top level of modules in `kit` and `lib`. The build can drop
 * modules that a page doesn't use only if loading them has no side effects.
 */
const noTopLevelCalls = {
  create(context) {
    const [top, ...rest] = getPathParts(context.filename)
    const isEntry = /^styles\/index\.ts$|\.(test|gallery)\.tsx?$|^gallery\//.test(rest.join('/'))
    if (!['kit', 'lib'].includes(top) || isEntry) return {}
    return {
      Program({ body }) {
        for (const node of body)
          if (node.expression?.type === 'CallExpression')
            context.report({ node, message: MOVE_INTO_FUNCTION })
      },
    }
  },
}

const USE_IDEMPOTENT_CLIENT =
  'Use createIdempotentClient from lib/retryIds. It sends the same id again when a request is repeated.'
const USE_ACTION =
  'useActionRunner reloads the displayed data after a 409. If that isn’t enough, call isConflictError.'
const CLOSE_IN_ON_SAVED =
  'Text typed during the save would be lost. Close the form in the option `onSaved` of useForm.'
const USE_ACTION_ERROR = 'Use ActionError for the result of a click. It scrolls into view.'
const USE_FORMATTER =
  'Use formatCount and formatCountWithNoun (lib/text), formatMoney (lib/money), or formatDate and formatDateTime (lib/time). They also handle missing values.'
const USE_READER =
  'The service may send null or leave out fields. Use `read: object({ … })` (lib/read), which checks the response and infers its type.'
const USE_FORM_SUBMIT =
  'Text typed during the save would be lost. Submit with `form.submit` (useForm) or `unsaved.trackSave`.'
const USE_COLOR_TOKEN =
  'A fixed color ignores the theme. Use a class with the colors in kit/styles/tokens.css.'

/**
 * Returns the first call to one of the functions in `names` within a node. Doesn't search inside
 * calls of methods that match `ignoredMethods`.
 */
function findCall(node, names, ignoredMethods = /^$/) {
  if (node?.type === 'CallExpression') {
    if (names.includes(node.callee.name)) return node
    if (ignoredMethods.test(node.callee.property?.name)) return undefined
  }
  const children = Object.entries(node ?? {}).filter(([name]) => name !== 'parent')
  for (const child of children.flatMap(([, value]) => value)) {
    const isNode = typeof child?.type === 'string'
    const call = isNode ? findCall(child, names, ignoredMethods) : undefined
    if (call) return call
  }
  return undefined
}

/** Returns the names in an import from the feature itself that match a pattern. */
const getOwnImports = ({ source, specifiers }, pattern) =>
  /^\.(?!.*\/(kit|lib)\/)/.test(source.value)
    ? specifiers.map(({ local }) => local.name).filter((name) => pattern.test(name))
    : []

const CLOSE_FUNCTIONS = ['onClose', 'onCancel', 'close']

/**
 * Whether a cast gives a type to unchecked data from the service: `answer['ladder'] as Ladder`,
 * `ladders as Ladder[]`, `(await request('')) as Answer`.
 */
function isUncheckedCast({ expression, typeAnnotation: type }) {
  const { elementType = type } = type.typeAnnotation ?? type
  if (elementType.type !== 'TSTypeReference' || elementType.typeName.name === 'Record') return false
  if (expression.type === 'AwaitExpression') return true
  if (expression.type === 'MemberExpression' && expression.property.type === 'Literal') return true
  return elementType !== type && /^(Identifier|MemberExpression)$/.test(expression.type)
}

const isColor = (value) =>
  typeof value === 'string' &&
  /#[\da-f]{3,8}\b|\b(rgb|hsl|oklch)a?\(|\b(white|black|gr[ae]y|red|green|blue|orange)\b/i.test(
    value,
  )

/**
 * Whether an error notice can be dismissed but not retried. Such a notice reports a failed click,
 * which is what `ActionError` is for.
 */
function isDismissibleError({ name, attributes }) {
  const hasProp = (prop) => attributes.some((each) => each.name?.name === prop)
  const isError = attributes.some((each) => each.value?.value === 'error')
  return name.name === 'Notice' && isError && hasProp('onDismiss') && !hasProp('onRetry')
}

/** Whether JSX displays `form.error` or `action.error`. */
const isActionError = ({ expression }) =>
  expression?.type === 'MemberExpression' &&
  ['form', 'action'].includes(expression.object.name) &&
  expression.property.name === 'error'

/** Disallows code that features used to write themselves. Each message names the helper for it. */
const useHelper = {
  create(context) {
    const [top] = getPathParts(context.filename)
    const isExempt = !FEATURES.includes(top) || top === 'chat'
    if (isExempt || /\.test\.tsx?$/.test(context.filename)) return {}
    /** The feature's own functions that write to the service, recognized by their names. */
    const writeFunctions = []
    const functions = new Map()
    return {
      ImportDeclaration(node) {
        writeFunctions.push(...getOwnImports(node, /^(add|create|save|send|update)[A-Z]/))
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
          const submit = functions.get(handler?.name) ?? handler
          const call = findCall(submit, writeFunctions, /^(trackSave|save|submit)$/)
          if (call) context.report({ node: call, message: USE_FORM_SUBMIT })
        }
        if (name.name === 'style')
          for (const { value: style } of handler?.properties ?? [])
            for (const part of [style, style?.consequent, style?.alternate])
              if (isColor(part?.value)) context.report({ node: part, message: USE_COLOR_TOKEN })
      },
      TSAsExpression(node) {
        if (isUncheckedCast(node)) context.report({ node, message: USE_READER })
      },
      Literal(node) {
        if (/^x-client-request-id$/i.test(node.value))
          context.report({ node, message: USE_IDEMPOTENT_CLIENT })
      },
      BinaryExpression(node) {
        if (node.right.value === 409) context.report({ node, message: USE_ACTION })
      },
      MemberExpression(node) {
        if (/^toLocale(Date|Time)?String$/.test(node.property.name))
          context.report({ node, message: USE_FORMATTER })
      },
      CallExpression(node) {
        const closeCall =
          node.callee.name === 'useForm' && findCall(node.arguments[1], CLOSE_FUNCTIONS)
        if (closeCall) context.report({ node: closeCall, message: CLOSE_IN_ON_SAVED })
      },
      JSXElement(node) {
        const isNotice = node.openingElement.name.name === 'Notice'
        const hasActionError = isNotice && node.children.some(isActionError)
        if (hasActionError || isDismissibleError(node.openingElement))
          context.report({ node, message: USE_ACTION_ERROR })
      },
    }
  },
}

const SET_CREATES_RECORD =
  'This form creates a record. Set `createsRecord: true` to make its fields read-only during the save, so that text typed then doesn’t end up in another record. Set `createsRecord: false` if the form then edits the new record.'

/**
 * Index of the argument that saves, in `useForm(record, save, options)` and
 * `useVersionedForm(record, getValues, save, options)`.
 */
const SAVE_ARGUMENT = { useForm: 1, useVersionedForm: 2 }

/** Requires the option `createsRecord` for forms that create a record. */
const setCreatesRecord = {
  create(context) {
    /** The feature's own functions that create something, recognized by their names. */
    const createFunctions = []
    const forms = []
    const functions = new Map()
    return {
      ImportDeclaration(node) {
        createFunctions.push(...getOwnImports(node, /^(add|create|send|submit)[A-Z]/))
      },
      VariableDeclarator({ id, init }) {
        if (id.type === 'Identifier') functions.set(id.name, init)
      },
      FunctionDeclaration(node) {
        if (node.id) functions.set(node.id.name, node)
      },
      CallExpression(node) {
        if (node.callee.name in SAVE_ARGUMENT) forms.push(node)
      },
      // Functions can be declared below the form.
      'Program:exit'() {
        for (const form of forms) {
          const [save, options] = form.arguments.slice(SAVE_ARGUMENT[form.callee.name])
          if (options?.properties?.some(({ key }) => key?.name === 'createsRecord')) continue
          const call = findCall(functions.get(save?.name) ?? save, createFunctions)
          if (call) context.report({ node: call, message: SET_CREATES_RECORD })
        }
      },
    }
  },
}

export default {
  meta: { name: 'qv' },
  rules: {
    'import-direction': importDirection,
    'use-safe-version': useSafeVersion,
    'no-top-level-calls': noTopLevelCalls,
    'use-helper': useHelper,
    'set-creates-record': setCreatesRecord,
  },
}
