import { SelectField } from '../../../kit/ui/index.ts'
import type { MailFolder } from './mailbox.ts'

interface FolderSelectProps extends Omit<
  Parameters<typeof SelectField<string>>[0],
  'options' | 'value'
> {
  value: string | undefined
  folders: readonly MailFolder[]
  loading?: boolean
  /** What stands there before anything is chosen. */
  empty?: string
  /** Ways that aren't folders. */
  others?: readonly MailFolder[]
}

/** One folder of a mailbox. One that is chosen and no longer listed still stands there. */
export function FolderSelect(props: FolderSelectProps) {
  const { value = '', folders, loading, empty = 'Choose a folder', others = [], ...rest } = props
  const listed = [...folders, ...others]
  const isListed = value === '' || listed.some((folder) => folder.value === value)
  return (
    <SelectField
      {...rest}
      value={value}
      options={[
        { value: '', label: loading ? 'Loading folders…' : empty },
        ...(isListed ? [] : [{ value, label: value }]),
        ...listed.map((folder) => ({ value: folder.value, label: folder.label })),
      ]}
    />
  )
}
