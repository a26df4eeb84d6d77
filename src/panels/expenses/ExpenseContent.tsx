import { UnsavedInputContext } from '../../kit/context/index.ts'
import type { Action, Selection } from '../../kit/data/index.ts'
import { ErrorNotices, ToolHint, useIsPhone, useToast } from '../../kit/ui/index.ts'
import type { Period } from '../../lib/period.ts'
import { BackgroundProgress } from './BackgroundProgress.tsx'
import { ExpenseEntryView } from './entries/ExpenseEntryView.tsx'
import { Expenses } from './entries/Expenses.tsx'
import type { NewEntryFormState } from './entries/useNewEntryFormState.ts'
import { isExpense } from './expenses.ts'
import { HINT } from './intro.ts'
import { ReceiptUploadQueue } from './receipts/ReceiptUploadQueue.tsx'
import { ReceiptsView } from './receipts/ReceiptsView.tsx'
import type { Uploads } from './receipts/uploads.ts'
import { StatementDropArea } from './statements/StatementDropArea.tsx'
import type { StatementImporter } from './statements/useStatementImport.tsx'
import { SubmittedExpenses } from './team/SubmittedExpenses.tsx'
import type { ExpenseData } from './useExpenseData.ts'
import type { ExpenseNavigation } from './useExpenseNavigation.ts'

interface ExpenseContentProps {
  navigation: ExpenseNavigation
  period: Period
  expenseData: ExpenseData
  selection: Selection<number>
  /** Runs the actions for entries, such as deleting them. */
  action: Action
  uploads: Uploads
  statement: StatementImporter
  newEntryForm: NewEntryFormState
  /** The "Export & share" section opens each time this number increases. */
  shareClickCount: number
  onShare: () => void
  onAdd: () => void
  /** Shows the dashboard for the month that contains this day. */
  onShowMonthOfDay: (day: string) => void
  onOpenEmailSettings: () => void
}

/** What the panel displays below its toolbar: messages, and then a list or a form. */
export const ExpenseContent = (props: ExpenseContentProps) => (
  <>
    <PanelMessages {...props} />
    <ListOrForm {...props} />
  </>
)

/** Errors and progress that the list or form doesn't show itself. */
function PanelMessages({ navigation, action, statement, uploads }: ExpenseContentProps) {
  const { content } = navigation
  const isFormOpen = content === 'entry form' || content === 'statement import'
  return (
    <>
      {/* The list of entries shows these errors itself. */}
      {content !== 'entries' && <ErrorNotices actionRunner={action} />}
      {/* The progress would move the fields of an open form. */}
      {!isFormOpen && statement.busy && <BackgroundProgress>Reading statement…</BackgroundProgress>}
      {/* The import view shows these messages below its button. */}
      {content !== 'statement import' && statement.messages}
      <ReceiptUploadQueue uploads={uploads} isFormBelow={isFormOpen} />
    </>
  )
}

function ListOrForm(props: ExpenseContentProps) {
  const { navigation, period, expenseData, selection, statement, onShowMonthOfDay } = props
  const { view, tab, openView, returnToDashboard } = navigation
  const { access, entries, categories, reloadTotalsAndEntries } = expenseData

  switch (navigation.content) {
    case 'entries':
      return <EntryList {...props} />
    case 'receipts':
      return (
        <UnsavedInputContext value={navigation.tabInputTracker}>
          <ReceiptsView
            period={period}
            expenses={(entries.data ?? []).filter(isExpense)}
            categories={categories}
            uploads={props.uploads}
            onSaved={reloadTotalsAndEntries}
            onShowDay={onShowMonthOfDay}
          />
        </UnsavedInputContext>
      )
    case 'submissions':
      return (
        <SubmittedExpenses
          key={tab}
          period={period}
          isMine={tab === 'sent'}
          isOwner={access.data?.is_owner ?? false}
          openId={view.at === 'submission' ? view.id : null}
          onOpen={(id) => openView({ at: 'submission', id })}
          onWithdrawn={returnToDashboard}
        />
      )
    case 'entry form':
      return (
        <UnsavedInputContext value={navigation.formInputTracker}>
          <ExpenseEntryView
            entry={view.at === 'edit' ? view.entry : null}
            newEntryForm={props.newEntryForm}
            expenseData={expenseData}
            period={period}
            selection={selection}
            onShowMonthOfDay={onShowMonthOfDay}
            onShowAllEntries={() => openView({ at: 'entries' })}
            onReturnToDashboard={returnToDashboard}
          />
        </UnsavedInputContext>
      )
    case 'statement import':
      return (
        <StatementDropArea busy={statement.busy} onFiles={statement.importFiles}>
          {statement.messages}
        </StatementDropArea>
      )
    case null:
      return null
  }
}

/** The newest entries on the dashboard, or all entries in a view of their own. */
function EntryList(props: ExpenseContentProps) {
  const { navigation, expenseData, selection } = props
  const { view, isDashboard, openView } = navigation
  const toast = useToast()
  const isPhone = useIsPhone()
  const hasLoaded = expenseData.entries.settled && expenseData.summary.settled
  return (
    <>
      <Expenses
        period={props.period}
        expenseData={expenseData}
        selection={selection}
        action={props.action}
        isEntriesView={view.at === 'entries'}
        shareClickCount={props.shareClickCount}
        onShare={props.onShare}
        onAdd={props.onAdd}
        onShowAll={() => openView({ at: 'entries' })}
        onEdit={(entry) => openView({ at: 'edit', entry })}
        onSubmitted={(message) => {
          selection.clear()
          navigation.showUpdatedTab('sent')
          toast(message)
        }}
        onOpenEmailSettings={props.onOpenEmailSettings}
      />
      {isPhone && isDashboard && hasLoaded && <ToolHint content={HINT} />}
    </>
  )
}
