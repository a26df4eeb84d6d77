import type { IconChoice } from '../../icons/index.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { Menu, type MenuItem } from '../layers/Menu.tsx'
import { useIsPhone } from '../../page/viewport.ts'

export interface RecordAction {
  icon: IconChoice
  /** "Edit Joan Milton" */
  label: string
  /** Where the record is named already: in the tooltip, and in the menu of phones. */
  title?: string
  onSelect: () => void
  tone?: NonNullable<MenuItem['tone']>
  disabled?: boolean
  busy?: boolean
  /** It takes the record out of the list: see `Button`. */
  leaves?: boolean
  /** That of a `ConfirmInPlace`. */
  ref?: (button: HTMLButtonElement | null) => void
}

interface RecordActionsProps {
  /** What the record is called. */
  name: string
  /** What is false isn't there. */
  actions: readonly (RecordAction | false)[]
}

/** What can be done with a record, in its row: icons, and on phones a menu as soon as there are two. */
export function RecordActions({ name, actions }: RecordActionsProps) {
  const phone = useIsPhone()
  const all = actions.filter((action) => action !== false)
  if (phone && all.length > 1)
    return (
      <Menu
        label={`More actions for ${name}`}
        closesOnScroll
        busy={all.some(({ busy }) => busy)}
        leaves={all.some(({ busy, icon, leaves = icon === 'delete' }) => busy && leaves)}
        onButton={all.find(({ ref }) => ref)?.ref}
        items={all.map(({ label, title = label, icon, tone = 'normal', disabled, onSelect }) => ({
          label: title,
          icon,
          tone,
          disabled,
          onSelect,
        }))}
      />
    )
  return all.map(({ onSelect, tone: _, ...button }) => (
    <IconButton key={button.label} {...button} data-qv-row-action="" onClick={onSelect} />
  ))
}
