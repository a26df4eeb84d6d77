import { SHORTCUT_ICONS } from './icons.tsx'
import { useWays } from './ways.ts'
import type { Shortcut } from './selectors/personal.ts'

/** Things to begin, side by side. */
export function Shortcuts({ shortcuts }: { shortcuts: readonly Shortcut[] }) {
  const findWay = useWays()
  return (
    <div className="qv-shortcuts">
      {shortcuts.map(({ label, icon, way }) => (
        <button key={label} type="button" onClick={findWay(way)}>
          {SHORTCUT_ICONS[icon]}
          {label}
        </button>
      ))}
    </div>
  )
}
