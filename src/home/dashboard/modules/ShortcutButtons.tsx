import { SHORTCUT_ICONS } from './icons.tsx'
import { useLinkActionFinder } from './linkTargets.ts'
import type { Shortcut } from './selectors/shortcuts.ts'

/** Row of buttons for creating or starting something. */
export function ShortcutButtons({ shortcuts }: { shortcuts: readonly Shortcut[] }) {
  const findAction = useLinkActionFinder()
  return (
    <div className="qv-shortcuts">
      {shortcuts.map(({ label, icon, target }) => (
        <button key={label} type="button" onClick={findAction(target)}>
          {SHORTCUT_ICONS[icon]}
          {label}
        </button>
      ))}
    </div>
  )
}
