import { dirname, join, relative, sep } from 'node:path'

/** Imports run one way: a folder may use those behind it, never those before it. */
const ORDER = [
  'shell',
  'app',
  'chat files review settings home creatives publishing panels',
  'kit',
  'lib',
]
const FEATURES = ORDER[2].split(' ')

const place = (file) => relative(join(process.cwd(), 'src'), file).split(sep)
const rank = (top) => ORDER.findIndex((layer) => layer.split(' ').includes(top))
/** A feature is a top folder, or one tool panel. */
const featureOf = ([top, name]) => (top === 'panels' ? `${top}/${name}` : top)

function complaint(from, to) {
  const [fromTop] = from
  const [toTop] = to
  if (rank(fromTop) < 0 || rank(toTop) < 0) return null
  if (rank(toTop) < rank(fromTop))
    return `${fromTop} may not import ${toTop}: what it needs arrives as props or ports.`
  if (featureOf(from) === featureOf(to) || !FEATURES.includes(toTop)) return null
  const rest = to.slice(toTop === 'panels' ? 2 : 1).join('/')
  const entry = fromTop === 'app' ? /^index\.tsx?$|(^|\/)(panel|dialog)\.ts$/ : /^index\.tsx?$/
  return entry.test(rest) ? null : `Use ${featureOf(to)} through its index.ts.`
}

const borders = {
  create(context) {
    const from = place(context.filename)
    const check = (node) => {
      const source = node.source?.value
      if (typeof source !== 'string') return
      if (source.startsWith('@base-ui/') && !(from[0] === 'kit' && from[1] === 'ui'))
        context.report({ node, message: 'Use the pieces of kit/ui: they wrap this library.' })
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

export default { meta: { name: 'qv' }, rules: { borders } }
