import { useMemo, useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  DetailList,
  RecordOrStatus,
  Table,
  Toolbar,
  useAnnounceStateChange,
  type Column,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatRecordDateTime } from '../workspace/dates.ts'
import type { ActionForm } from '../workspace/actionForm.ts'
import { OptionalValue, OptionalStatus } from '../workspace/OptionalValue.tsx'
import { formatValue } from '../workspace/records.ts'
import {
  getRecordActionForms,
  PRACTICES,
  VIEW_LABELS,
  type LiveRecord,
  type LiveResult,
  type PracticeProvider,
} from './practice.ts'

interface PracticeRecordListProps {
  provider: PracticeProvider
  view: string
  load: Loaded<LiveResult>
  onOpenForm: (form: ActionForm) => void
  onAsk: () => void
  onShowTreatment: (patient: LiveRecord) => void
}

/** `Table` identifies its entries by their `id`. */
type ListedRecord = LiveRecord & { id: string }

export function PracticeRecordList(props: PracticeRecordListProps) {
  const { provider, view, load, onOpenForm, onAsk, onShowTreatment } = props
  const [openId, setOpenId] = useState<string | null>(null)
  const liveResult = load.data
  const loadedMessage =
    liveResult && `${formatCountWithNoun(liveResult.records.length, 'record')} loaded.`
  // Screen readers announce each new result. Until the first one has loaded, pass null, because a
  // change from undefined isn't announced.
  useAnnounceStateChange(liveResult ?? null, loadedMessage)
  const columns = useMemo<Column<ListedRecord>[]>(
    () => [
      {
        name: 'Name',
        cell: ({ name }) => name,
        note: ({ id }) => <small className="qv-workspace-note">{id}</small>,
      },
      { name: 'Status', cell: ({ status }) => <OptionalStatus value={status} /> },
      { name: PRACTICES[provider].person, cell: ({ owner }) => <OptionalValue value={owner} /> },
      {
        name: 'Due / updated',
        cell: ({ due_at, updated_at }) => (
          <OptionalValue value={formatRecordDateTime(due_at || updated_at)} />
        ),
      },
    ],
    [provider],
  )
  return (
    <RecordOrStatus loadState={load} shape="rows">
      {({ records, summary, timezone }) => (
        <>
          {summary && (
            <DetailList
              details={Object.entries(summary).map(([name, value]) => [
                name.replaceAll('_', ' '),
                formatValue(value),
              ])}
            />
          )}
          {records.length === 0 && !summary && (
            <EmptyState icon="search" title="No records returned for this view." />
          )}
          {records.length > 0 && (
            <Table
              label={VIEW_LABELS[view] ?? view}
              entries={records.map((record) => ({ ...record, id: record.provider_id }))}
              columns={columns}
              getName={({ name }) => name}
              isExpandable
              openId={openId}
              onOpen={({ id }) => setOpenId(id === openId ? null : id)}
              contentBelowRow={(record) =>
                record.id === openId && (
                  <PracticeRecordDetails
                    record={record}
                    actionForms={getRecordActionForms(provider, view, record, timezone)}
                    onOpenForm={onOpenForm}
                    onAsk={onAsk}
                    onShowTreatment={view === 'patients' ? () => onShowTreatment(record) : null}
                  />
                )
              }
            />
          )}
        </>
      )}
    </RecordOrStatus>
  )
}

interface PracticeRecordDetailsProps {
  record: LiveRecord
  actionForms: ActionForm[]
  onOpenForm: (form: ActionForm) => void
  onAsk: () => void
  /** Shows a patient's treatment plans. Null for other records. */
  onShowTreatment: (() => void) | null
}

/** Details below the row of an expanded record. */
function PracticeRecordDetails(props: PracticeRecordDetailsProps) {
  const { record, actionForms, onOpenForm, onAsk, onShowTreatment } = props
  return (
    <div className="qv-workspace-details">
      {record.description && <p className="qv-workspace-text">{record.description}</p>}
      <DetailList details={record.fields.map(({ name, value }) => [name, formatValue(value)])} />
      <Toolbar>
        {actionForms.map((form) => (
          <Button key={form.action} size="small" onClick={() => onOpenForm(form)}>
            {form.label}
          </Button>
        ))}
        {onShowTreatment && (
          <Button size="small" onClick={onShowTreatment}>
            Treatment plans
          </Button>
        )}
        <Button size="small" onClick={onAsk}>
          Ask Quorvin
        </Button>
      </Toolbar>
    </div>
  )
}
