import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  SecondarySections,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { parseNumericId } from '../../../lib/read.ts'
import { GuidedSetup } from '../../../settings/index.ts'
import type { CompanyFaq } from '../company.ts'
import type { TabProps } from '../editor/tabs.ts'
import { hasNoId, type RowKey } from '../rows/rowState.ts'
import type { EditableRows, EditableRowsOptions } from '../rows/createEditableRows.ts'
import { createCompanyRowRequests } from '../rows/requests.ts'
import { throwIfDuplicate } from '../rows/throwIfDuplicate.ts'
import { RowActions } from '../rows/RowActions.tsx'
import { RowName } from '../rows/RowName.tsx'
import { focusRowField, RowError } from '../rows/EditableRowsTable.tsx'
import { useRowForm } from '../rows/useRowForm.ts'
import { useSyncRows, useRowListState, useEditableRows } from '../rows/useEditableRows.ts'

const DUPLICATE_MESSAGE = 'This question is already listed. Edit that answer instead.'

/**
 * The company's frequently asked questions, with approved answers that the assistant uses word for
 * word.
 */
export default function FaqTab({ detail, onSaved }: TabProps) {
  const rows = useEditableRows(() => getFaqRowsOptions(detail.company.id, onSaved), detail.faqs)
  useSyncRows(rows, detail.faqs)
  const keys = useRowListState(rows, (state) => state.keys)
  usePanelAdapter({ view: 'company:faqs' })
  return (
    <Section title="Frequently Asked Questions" collapsible="never">
      <SecondarySections>
        <GuidedSetup
          target="faqs"
          compact={detail.faqs.length > 0}
          companyId={detail.company.id}
          context={detail.company}
          onUse={({ values: { question = '', answer = '', category = '' } }) => {
            // `GuidedSetup` displays this error.
            throwIfDuplicate(rows, 'question', question, DUPLICATE_MESSAGE)
            rows.add({ question, answer, category })
          }}
        />
      </SecondarySections>
      <HintText>Approved Q&A. The AI uses these exact answers.</HintText>
      {keys.map((key) => (
        <FaqRow key={key} rows={rows} rowKey={key} />
      ))}
      <div>
        <Button
          icon="add"
          size="small"
          data-qv-company-add=""
          onClick={() => focusRowField(rows.add(), 'question')}
        >
          Add FAQ
        </Button>
      </div>
    </Section>
  )
}

const getFaqRowsOptions = (
  companyId: number,
  onWrite: () => void,
): EditableRowsOptions<CompanyFaq> => ({
  ...createCompanyRowRequests<CompanyFaq>({
    companyId,
    list: 'faqs',
    getRows: ({ faqs }) => faqs,
    fieldNames: ['question', 'answer', 'category', 'is_active'],
    readCreatedRow(response) {
      const id = parseNumericId(response['id'])
      return id ? { id } : {}
    },
  }),
  createBlankRow: () => ({ id: 0, question: '', answer: '', category: '', is_active: 1 }),
  validate: ({ question, answer }) =>
    question.trim() && answer.trim() ? null : 'Question and answer are required',
  deleteQuestion: 'Delete this FAQ?',
  onWrite,
})

interface FaqRowProps {
  rows: EditableRows<CompanyFaq>
  rowKey: RowKey
}

function FaqRow({ rows, rowKey }: FaqRowProps) {
  const form = useRowForm(rows, rowKey, 'faq')
  // Kept in state. Otherwise, the section of a new FAQ would collapse when it is saved.
  const [isAdded] = useState(form !== null && hasNoId(form))
  if (!form) return null
  const { values, field } = form
  return (
    <Section
      title={values.question || 'New FAQ'}
      isCollapsedOnPhone
      hidesTitleFromAssistant
      initiallyOpen={isAdded}
    >
      <div
        className="qv-company-entry"
        role="group"
        aria-label={values.question || 'New FAQ'}
        data-qv-record={`faq ${rowKey}`}
      >
        <RowName rows={rows} rowKey={rowKey} getName={({ question }) => question} />
        <TextField
          label="Question"
          hideLabel
          placeholder="Question"
          data-row-field={`${rowKey}.question`}
          {...field('question')}
        />
        <TextAreaField
          label="Answer"
          hideLabel
          rows={2}
          placeholder="Answer"
          {...field('answer')}
        />
        <div className="qv-company-line">
          <TextField label="Category" hideLabel placeholder="Category" {...field('category')} />
          <CheckboxField
            label="Active"
            assistantFieldName="faq.is_active"
            value={Boolean(values.is_active)}
            onChange={(isOn) => rows.change(rowKey, { is_active: isOn ? 1 : 0 })}
          />
          <span className="qv-company-actions">
            <RowActions rows={rows} rowKey={rowKey} />
          </span>
        </div>
        <RowError rows={rows} rowKey={rowKey} />
      </div>
    </Section>
  )
}
