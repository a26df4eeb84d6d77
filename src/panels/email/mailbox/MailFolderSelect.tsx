import { SelectField } from '../../../kit/ui/index.ts'
import type { MailFolder } from './mailbox.ts'

interface FolderSelectProps extends Omit<
  Parameters<typeof SelectField<string>>[0],
  'options' | 'value'
> {
  value: string | undefined
  folders: readonly MailFolder[]
  loading?: boolean
  /** Label of the option that selects no folder. */
  emptyLabel?: string
  /** Additional options of the menu that aren't folders, such as creating one. */
  extraOptions?: readonly MailFolder[]
}

/**
 * Menu with the folders of a mailbox. The selected folder stays an option even if it no longer
 * exists.
 */
export function MailFolderSelect(props: FolderSelectProps) {
  const {
    value = '',
    folders,
    loading,
    emptyLabel = 'Choose a folder',
    extraOptions = [],
    ...rest
  } = props
  const allOptions = [...folders, ...extraOptions]
  const isListed = value === '' || allOptions.some((folder) => folder.value === value)
  return (
    <SelectField
      {...rest}
      value={value}
      options={[
        { value: '', label: loading ? 'Loading folders…' : emptyLabel },
        ...(isListed ? [] : [{ value, label: value }]),
        ...allOptions.map((folder) => ({ value: folder.value, label: folder.label })),
      ]}
    />
  )
}
