import { useRef, useState, type RefObject } from 'react'
import { useActionRunner, useForm, useLoad, type Action } from '../../../../kit/data/index.ts'
import {
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  useViewNavigation,
} from '../../../../kit/context/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  confirmAction,
  EditForm,
  ListOrStatus,
  TextAreaField,
  TextField,
  ToolWelcome,
} from '../../../../kit/ui/index.ts'
import { loadDocumentClauses } from '../documents.ts'
import { CLAUSES_WELCOME } from '../intro.ts'
import type { Clause } from '../records.ts'
import {
  addClause,
  changeClause,
  createBlankClause,
  removeClause,
  type ClauseFields,
} from './clauses.ts'
import { PolicyImport } from './PolicyImport.tsx'

const LEAVE_QUESTION = 'Discard unsaved clause changes?'

interface ClauseLibraryProps {
  companyId: number
  onBack: () => void
}

/** Library of approved clauses for documents. Company policies can be imported as clauses. */
export function ClauseLibrary({ companyId, onBack }: ClauseLibraryProps) {
  const list = useLoad(
    ['document clauses', companyId],
    (signal) => loadDocumentClauses(companyId, undefined, signal),
    { reloadOn: ['company_documents'] },
  )
  const replaceClauses = (clauses: Clause[]) => list.setData(() => clauses)
  const action = useActionRunner()
  const confirmLeave = useConfirmLeave(LEAVE_QUESTION)
  const editorView = useViewNavigation<ClauseFields | null>(null, LEAVE_QUESTION)
  const editedClause = editorView.view
  /** Increases with each clause that is opened, so that the form is remounted with its text. */
  const [editorKey, setEditorKey] = useState(0)
  const titleField = useRef<HTMLInputElement>(null)
  usePanelAdapter({
    view: 'templates:clauses:structure',
    selected: { company_id: companyId },
    loading: list.loading,
    ...((editedClause || action.busy) && { dirty: true }),
  })

  const openClauseEditor = (clause: ClauseFields) => {
    const isAlreadyOpen = clause.id !== undefined && clause.id === editedClause?.id
    if (isAlreadyOpen) titleField.current?.focus()
    else editorView.show(clause, () => setEditorKey((key) => key + 1))
  }
  const confirmAndDeleteClause = ({ id, title }: Clause) => {
    if (!confirmAction('Delete this clause from the library?')) return
    void action.run(`delete ${id}`, title, async () => {
      await removeClause(companyId, id)
      list.setData((clauses) => clauses.filter((clause) => clause.id !== id))
      if (editedClause?.id === id) editorView.leave(null)
    })
  }

  return (
    <div className="qv-company-documents">
      <div className="qv-company-bar">
        <Button tone="quiet" size="small" data-qv-way-back="" onClick={() => confirmLeave(onBack)}>
          ‹ Back to templates
        </Button>
        <Button
          tone="primary"
          size="small"
          icon="add"
          disabled={action.busy}
          onClick={() => openClauseEditor(createBlankClause('any'))}
        >
          New clause
        </Button>
      </div>
      <PolicyImport companyId={companyId} action={action} onImported={replaceClauses} />
      {editedClause && (
        <UnsavedInputContext value={editorView.inputTracker}>
          <ClauseEditor
            key={editorKey}
            companyId={companyId}
            clause={editedClause}
            titleField={titleField}
            onChanged={replaceClauses}
            onClose={() => editorView.leave(null)}
          />
        </UnsavedInputContext>
      )}
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.data?.length}
        empty={
          <ToolWelcome
            content={CLAUSES_WELCOME}
            actions={[
              {
                label: 'Add a clause',
                // The form shows this text. It means the same as "any".
                onClick: () => openClauseEditor(createBlankClause('all')),
              },
            ]}
          />
        }
      >
        <Cards size="wide">
          {list.data?.map((clause) => (
            <ClauseCard
              key={clause.id}
              clause={clause}
              action={action}
              onEdit={() => openClauseEditor(clause)}
              onDelete={() => confirmAndDeleteClause(clause)}
            />
          ))}
        </Cards>
      </ListOrStatus>
    </div>
  )
}

interface ClauseCardProps {
  clause: Clause
  action: Action
  onEdit: () => void
  onDelete: () => void
}

const ClauseCard = ({ clause, action, onEdit, onDelete }: ClauseCardProps) => (
  <Card
    title={clause.title}
    endContent={
      <>
        {clause.is_stock === 1 && <Badge tone="info">stock</Badge>}
        <Badge>{clause.category || 'general'}</Badge>
        {clause.jurisdiction && <Badge>{clause.jurisdiction}</Badge>}
      </>
    }
    note={<span className="qv-doc-three-lines">{clause.body}</span>}
    actions={
      <>
        {clause.is_stock ? (
          <small>QV stock clause · read-only</small>
        ) : (
          <>
            <Button tone="quiet" size="small" disabled={action.busy} onClick={onEdit}>
              Edit
            </Button>
            <Button
              tone="quiet"
              size="small"
              busy={action.isBusy(`delete ${clause.id}`)}
              hidesRow
              disabled={action.isBusy('import')}
              onClick={onDelete}
            >
              Delete
            </Button>
          </>
        )}
        <small className="qv-doc-source">
          {clause.source || 'authored'}
          {clause.review_status === 'pending' && ' · pending review'}
        </small>
      </>
    }
  />
)

interface ClauseEditorProps {
  companyId: number
  clause: ClauseFields
  titleField: RefObject<HTMLInputElement | null>
  onChanged: (clauses: Clause[]) => void
  onClose: () => void
}

function ClauseEditor({ companyId, clause, titleField, onChanged, onClose }: ClauseEditorProps) {
  const { id } = clause
  const form = useForm(
    clause,
    async (input, changedFields) => {
      if (id) {
        onChanged(await changeClause(companyId, id, changedFields))
        return input
      }
      onChanged(await addClause(companyId, input))
      // After creating a record, `useForm` expects an empty one.
      return clause
    },
    {
      createsRecord: !id,
      onSaved: onClose,
      checks: { title: 'Enter a clause title.', body: 'Enter the clause text.' },
    },
  )
  return (
    <EditForm
      form={form}
      label={id ? 'Edit clause' : 'New clause'}
      saveLabel={id ? 'Save changes' : 'Add clause'}
      onCancel={onClose}
    >
      <h3 className="qv-field-wide">{id ? 'Edit clause' : 'New clause'}</h3>
      {/* `autoFocus` scrolls up to the form, because the edited clause can be far down the list. */}
      <TextField ref={titleField} label="Title" autoFocus {...form.field('title')} />
      <TextField label="Category" placeholder="payment, warranty…" {...form.field('category')} />
      <TextField label="Doc type" placeholder="any, contract…" {...form.field('doc_type')} />
      <TextField label="Jurisdiction" placeholder="MI, OR, any" {...form.field('jurisdiction')} />
      <TextAreaField
        label="Clause text"
        className="qv-field-wide"
        rows={5}
        {...form.field('body')}
      />
    </EditForm>
  )
}
