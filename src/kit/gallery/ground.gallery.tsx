import type { GalleryEntry } from './entries.ts'
import './ground.css'

const SURFACES = ['deep', 'base', 'surface', 'elevated', 'input', 'hover']
const TEXTS = ['primary', 'secondary', 'muted', 'faint']
const STATES = ['success', 'warning', 'error', 'info', 'neutral']
const CATEGORIES = ['emerald', 'teal', 'indigo', 'green', 'blue', 'yellow', 'purple', 'pink']
const SIZES = [22, 18, 16, 14, 13, 12]
const SPACES = [1, 2, 3, 4, 5, 6, 8, 10, 12, 16]

export default {
  title: 'Color, type, space',
  examples: {
    'Text on each surface': () => (
      <div className="qv-ground-surfaces">
        {SURFACES.map((surface) => (
          <div key={surface} style={{ background: `var(--qv-bg-${surface})` }}>
            <code>bg-{surface}</code>
            {TEXTS.map((text) => (
              <span key={text} style={{ color: `var(--qv-text-${text})` }}>
                {text}
              </span>
            ))}
            <a href="#ground">A link</a>
          </div>
        ))}
      </div>
    ),
    'States and categories': () => (
      <div className="qv-ground-chips">
        {STATES.map((name) => (
          <ColorSample key={name} name={name} colorGroup="status" />
        ))}
        {CATEGORIES.map((name) => (
          <ColorSample key={name} name={name} colorGroup="cat" />
        ))}
      </div>
    ),
    'Paper, the same in every theme': () => (
      <div className="qv-ground-paper">
        <p>Estimate HS-204</p>
        <small>Valid for 30 days</small>
        <p>New gutters, north side</p>
      </div>
    ),
    Type: () => (
      <div className="qv-ground-type">
        {SIZES.map((size) => (
          <p
            key={size}
            style={{ fontSize: `var(--qv-size-${size})`, lineHeight: `var(--qv-line-${size})` }}
          >
            <code>{size}</code> Three quotes are waiting, worth <strong>$18,420</strong> together 🙂
          </p>
        ))}
      </div>
    ),
    Space: () => (
      <div className="qv-ground-space">
        {SPACES.map((step) => (
          <span key={step} style={{ width: `var(--qv-space-${step})` }}>
            {step}
          </span>
        ))}
      </div>
    ),
  },
} satisfies GalleryEntry

function ColorSample({ name, colorGroup }: { name: string; colorGroup: string }) {
  const color = `--qv-${colorGroup}-${name}`
  return <span style={{ color: `var(${color})`, background: `var(${color}-bg)` }}>{name}</span>
}
