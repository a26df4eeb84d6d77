import { SelectField } from '../../../kit/ui/index.ts'
import type { MailFolder } from './mailbox.ts'

interface FolderSelectProps extends Omit<
  Parameters<typeof SelectField<string>>[0],
  'options' | 'value'
> {
  value: string | undefined
  folders: readonly MailFolder[]
  loading?: boolean
  /** Label of the empty option. */
  empty?: string
  /** Additional options that aren't folders. */
  others?: readonly MailFolder[]
}

/** Selects a folder of a mailbox. The current one stays an option even if it no longer exists. */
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
