import { bindFields, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  Notice,
  SelectField,
  Skeleton,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { FolderChooser } from '../FolderChooser.tsx'
import type { MailFolder } from '../mailbox/mailbox.ts'
import {
  FOLDER_MODES,
  getMailCheckLabels,
  getReviewLimitOptions,
  MAX_FOLDERS,
  READ_STATES,
  usesMailboxSearch,
  type CheckOptions,
} from './checkOptions.ts'

interface AdvancedOptionsProps {
  options: CheckOptions
  onChange: (changes: Partial<CheckOptions>) => void
  /** The folders of the selected account. They only load when the user wants to choose folders. */
  folderList: Loaded<MailFolder[]>
  /** Maximum number of emails to review. */
  reviewLimit: number
  maxReviewLimit: number
  onReviewLimitChange: (limit: number) => void
  onReset: () => void
  disabled: boolean
}

/** Folders and search criteria of a mail check. */
export function AdvancedMailCheckOptions({
  options,
  onChange,
  folderList,
  reviewLimit,
  maxReviewLimit,
  onReviewLimitChange,
  onReset,
  disabled,
}: AdvancedOptionsProps) {
  const field = bindFields(options, onChange)
  const { limitLabel } = getMailCheckLabels(options)
  return (
    <fieldset className="qv-check-mail-options" disabled={disabled}>
      <FieldGrid columns={2}>
        <SelectField
          label="Folders"
          aria-label="Folders to check"
          assistantFieldName="folderMode"
          value={options.folderMode}
          onChange={(folderMode) => onChange({ folderMode, folders: [] })}
          options={FOLDER_MODES}
        />
        <SelectField
          label={limitLabel}
          aria-label="Review limit"
          assistantFieldName="reviewLimit"
          value={reviewLimit}
          onChange={onReviewLimitChange}
          options={getReviewLimitOptions(maxReviewLimit).map((value) => ({
            value,
            label: `Up to ${value}`,
          }))}
        />
        {options.folderMode === 'selected' && (
          <div className="qv-field-wide">
            <FolderChooser
              label="Folders to check"
              folders={getCurrentFolders(folderList)}
              selectedFolders={options.folders}
              onChange={(folders) => onChange({ folders })}
              limit={MAX_FOLDERS}
              refreshing={folderList.refreshing}
              onRefresh={() => void folderList.reload()}
            >
              {folderList.loading && <Skeleton label="Loading folders…" />}
              {folderList.error && (
                <Notice
                  tone="error"
                  onRetry={() => void folderList.reload()}
                  retryLabel="Retry folders"
                  retrying={folderList.refreshing}
                >
                  {folderList.error}
                </Notice>
              )}
            </FolderChooser>
          </div>
        )}
        {TEXT_FIELDS.map(({ name, ...fieldProps }) => (
          <TextField key={name} {...fieldProps} placeholder="Optional" {...field(name)} />
        ))}
        {usesMailboxSearch(options) && (
          <SelectField
            label="Mail to search"
            aria-label="Mail read state"
            options={READ_STATES}
            {...field('readState')}
          />
        )}
        <TextField
          label="From date"
          type="date"
          max={options.date_to || undefined}
          {...field('date_from')}
        />
        <TextField
          label="Through date"
          type="date"
          min={options.date_from || undefined}
          {...field('date_to')}
        />
        <TextAreaField
          className="qv-field-wide"
          label="Describe what to look for"
          rows={2}
          maxLength={1500}
          placeholder="For example, customers asking about a roof estimate"
          {...field('description')}
        />
      </FieldGrid>
      <Button tone="quiet" size="small" onClick={onReset}>
        Reset options
      </Button>
    </fieldset>
  )
}

const TEXT_FIELDS = [
  { name: 'subject', label: 'Subject contains', maxLength: 300 },
  {
    name: 'email',
    label: 'Email address',
    inputMode: 'email',
    maxLength: 320,
    'aria-label': 'Email address filter',
  },
  { name: 'name', label: 'Person or company name', maxLength: 200 },
  { name: 'topic', label: 'Topic', maxLength: 500 },
] as const

/** Returns the loaded folders, but not those from before a failed reload. */
export const getCurrentFolders = ({ data, error, loading }: Loaded<MailFolder[]>) =>
  error || loading ? undefined : data
