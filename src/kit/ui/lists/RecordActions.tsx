import type { IconChoice } from '../../icons/index.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { Menu, type MenuItem } from '../layers/Menu.tsx'
import { useIsPhone } from '../../page/viewport.ts'

export interface RecordAction {
  icon: IconChoice
  /** Says what the action does and to which record: "Edit Joan Milton". */
  label: string
  /**
   * A shorter label for places that already name the record: the tooltip, and the menu on phones.
   */
  title?: string
  onSelect: () => void
  tone?: NonNullable<MenuItem['tone']>
  disabled?: boolean
  busy?: boolean
  /** Whether the action removes the record from its list: see `Button`. */
  hidesRow?: boolean
  /** Set this to the `ref` that an `InlineConfirmation` passes to its `trigger`. */
  ref?: (button: HTMLButtonElement | null) => void
}

interface RecordActionsProps {
  /** Name of the record. */
  name: string
  /** The actions of the record. Entries can be false, for actions that aren't always available. */
  actions: readonly (RecordAction | false)[]
}

/**
 * The actions of a record in its row: icon buttons, or on phones a menu if there are at least two.
 */
export function RecordActions({ name, actions }: RecordActionsProps) {
  const phone = useIsPhone()
  const all = actions.filter((action) => action !== false)
  if (phone && all.length > 1)
    return (
      <Menu
        label={`More actions for ${name}`}
        closesOnScroll
        busy={all.some(({ busy }) => busy)}
        hidesRow={all.some(isRemovingRow)}
        buttonRef={all.find(({ ref }) => ref)?.ref}
        items={all.map(({ label, title = label, icon, tone = 'normal', disabled, onSelect }) => ({
          label: title,
          icon,
          tone,
          disabled,
          onSelect,
        }))}
      />
    )
  // The tone is only for the menu: icon buttons have none.
  return all.map(({ onSelect, tone: _, ...button }) => (
    <IconButton key={button.label} {...button} data-qv-row-action="" onClick={onSelect} />
  ))
}

/** `hidesRow` has the same default as in `Button`. */
const isRemovingRow = ({ busy, icon, hidesRow = icon === 'delete' }: RecordAction) =>
  busy && hidesRow
