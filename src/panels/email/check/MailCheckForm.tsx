import { SlidersHorizontal } from 'lucide-react'
import { useRef, useState, type FormEvent } from 'react'
import {
  bindFields,
  useActionRunner,
  useUnsavedWorkTracker,
  useLoad,
} from '../../../kit/data/index.ts'
import { showIncompleteFieldError } from '../../../kit/data/showIncompleteFieldError.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  ErrorNotices,
  FieldGrid,
  Notice,
  Select,
  SelectField,
  Skeleton,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { FolderChooser } from '../FolderChooser.tsx'
import {
  FOLDER_MODES,
  isFolderSelectionValid,
  getReviewLimitOptions,
  loadEmailAccountsToCheck,
  loadEmailFoldersToCheck,
  MAX_FOLDERS,
  NO_OPTIONS,
  READ_STATES,
  getMailCheckFormTexts,
  startMailCheck,
  type CheckAccount,
  type CheckOptions,
  type StartedCheck,
} from './check.ts'

interface CheckMailProps {
  threadId: number | null
  /** Opens the settings for email accounts. */
  onConnect: () => void
  onStarted: (check: StartedCheck, account: CheckAccount) => void
}

const PROVIDERS: Record<string, string> = { gmail: 'Google', outlook: 'Microsoft' }
const OUTDATED_BACKEND_MESSAGE =
  'The email search backend needs its update before keyword searches can run. Refresh after the backend is uploaded.'

/**
 * Form that starts a review of one mailbox by the assistant. The user can add search criteria,
 * which only apply to this review.
 */
export function MailCheckForm({ threadId, onConnect, onStarted }: CheckMailProps) {
  const [selectedUuid, setSelectedUuid] = useState<string | null>(null)
  const [isAdvanced, setAdvanced] = useState(false)
  const [options, setOptions] = useState(NO_OPTIONS)
  const [selectedLimit, setSelectedLimit] = useState(100)
  const { run, busy, error, clearError } = useActionRunner()
  const accountList = useLoad(['accounts to check'], loadEmailAccountsToCheck)
  const accounts = accountList.data?.accounts ?? []
  const account =
    accounts.find(({ uuid }) => uuid === selectedUuid) ??
    accounts.find(({ is_default }) => is_default) ??
    accounts[0]
  const folders = useLoad(
    ['folders to check', account?.uuid],
    (signal) => loadEmailFoldersToCheck(account?.uuid ?? '', signal),
    { enabled: options.folderMode === 'selected' && account !== undefined },
  )
  const maxLimit = accountList.data?.maxCount ?? 200
  const limit = Math.min(selectedLimit, maxLimit)
  const texts = getMailCheckFormTexts(options)
  const loadedFolders = folders.error || folders.loading ? null : folders.data
  const changeOptions = (changes: Partial<CheckOptions>) =>
    setOptions((current) => ({ ...current, ...changes }))
  const field = bindFields(options, changeOptions)
  const submittedOptions = useRef(NO_OPTIONS)
  const hasUnsentCriteria = () =>
    TEXT_CRITERIA.some(
      (name) => options[name] !== '' && options[name] !== submittedOptions.current[name],
    )
  const unsaved = useUnsavedWorkTracker(() => hasUnsentCriteria() && options)
  const isWaiting = accountList.loading || busy

  const canStart =
    account !== undefined && !isWaiting && isFolderSelectionValid(options, loadedFolders)
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault()
    if (!canStart || showIncompleteFieldError(event.currentTarget.querySelectorAll('input'))) return
    void run('start', async () => {
      if (texts.usesMailboxSearch && !accountList.data?.searchVersion)
        throw new Error(OUTDATED_BACKEND_MESSAGE)
      const started = await unsaved.save(() =>
        startMailCheck(account.uuid, options, limit, threadId),
      )
      submittedOptions.current = options
      setAdvanced(false)
      onStarted(started, account)
    })
  }

  return (
    <form
      aria-label="Check mail"
      noValidate
      onSubmit={handleSubmit}
      data-qv-email-build="QV-EMAIL-CHECK-05"
    >
      <div className="qv-check-mail-start">
        <Select
          aria-label="Email account to check"
          field="emailAccount"
          value={account?.uuid ?? ''}
          disabled={isWaiting || accounts.length === 0}
          onChange={(uuid) => {
            setSelectedUuid(uuid)
            // When another account is selected, keep search criteria that haven't been used yet.
            // Reset the folders, because they belong to the previous account.
            setOptions(
              hasUnsentCriteria() ? { ...options, folderMode: 'saved', folders: [] } : NO_OPTIONS,
            )
          }}
          options={[
            {
              value: '',
              label: getAccountPlaceholder(accountList.loading, accounts.length),
              disabled: true,
            },
            ...accounts.map(({ uuid, label, email, provider }) => ({
              value: uuid,
              label: `${label} · ${email} · ${PROVIDERS[provider] ?? 'IMAP'}`,
            })),
          ]}
        />
        {accountList.data && accounts.length === 0 ? (
          <Button tone="primary" icon="mail" onClick={onConnect}>
            Connect an inbox
          </Button>
        ) : (
          <>
            <Button type="submit" tone="primary" icon="mail" busy={busy} disabled={!canStart}>
              {busy ? 'Starting…' : texts.start}
            </Button>
            <Button
              tone="quiet"
              icon={<SlidersHorizontal aria-hidden="true" />}
              aria-label="Advanced"
              aria-expanded={isAdvanced}
              aria-controls="qv-email-check-advanced"
              onClick={() => setAdvanced(!isAdvanced)}
            >
              <span className="qv-new-label">Advanced</span>
            </Button>
          </>
        )}
      </div>
      {accountList.error && (
        <Notice
          tone="error"
          onRetry={() => void accountList.reload()}
          retryLabel="Retry accounts"
          retrying={accountList.refreshing}
        >
          {accountList.error}
        </Notice>
      )}
      <ErrorNotices action={{ error, clearError }} />
      <AnimatedCollapse id="qv-email-check-advanced" open={isAdvanced}>
        <fieldset className="qv-check-mail-options" disabled={isWaiting}>
          <FieldGrid columns={2}>
            <SelectField
              label="Folders"
              aria-label="Folders to check"
              field="folderMode"
              value={options.folderMode}
              onChange={(folderMode) => changeOptions({ folderMode, folders: [] })}
              options={FOLDER_MODES}
            />
            <SelectField
              label={texts.limit}
              aria-label="Review limit"
              field="reviewLimit"
              value={limit}
              onChange={setSelectedLimit}
              options={getReviewLimitOptions(maxLimit).map((value) => ({
                value,
                label: `Up to ${value}`,
              }))}
            />
            {options.folderMode === 'selected' && (
              <div className="qv-field-wide">
                <FolderChooser
                  label="Folders to check"
                  folders={loadedFolders ?? undefined}
                  selectedFolders={options.folders}
                  onChange={(next) => changeOptions({ folders: next })}
                  limit={MAX_FOLDERS}
                  refreshing={folders.refreshing}
                  onRefresh={() => void folders.reload()}
                >
                  {folders.loading && <Skeleton label="Loading folders…" />}
                  {folders.error && (
                    <Notice
                      tone="error"
                      onRetry={() => void folders.reload()}
                      retryLabel="Retry folders"
                      retrying={folders.refreshing}
                    >
                      {folders.error}
                    </Notice>
                  )}
                </FolderChooser>
              </div>
            )}
            {TEXT_FIELDS.map(({ name, ...fieldProps }) => (
              <TextField key={name} {...fieldProps} placeholder="Optional" {...field(name)} />
            ))}
            {texts.usesMailboxSearch && (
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
          <Button
            tone="quiet"
            size="small"
            onClick={() => {
              setOptions(NO_OPTIONS)
              setSelectedLimit(Math.min(100, maxLimit))
            }}
          >
            Reset options
          </Button>
        </fieldset>
      </AnimatedCollapse>
    </form>
  )
}

function getAccountPlaceholder(isLoading: boolean, accountCount: number): string {
  if (isLoading) return 'Loading accounts…'
  return accountCount > 0 ? 'Choose an account' : 'No connected email accounts'
}

const TEXT_CRITERIA = ['subject', 'email', 'name', 'topic', 'description'] as const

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
