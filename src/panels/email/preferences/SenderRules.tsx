import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  EditForm,
  List,
  ListStatusMessages,
  Row,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  countSenderRulesAndPriorityWatches,
  ListTools,
  usePreferenceEntryActions,
  type ListProps,
} from './lists.tsx'
import { saveSenderRule, type SenderRule, type SenderRuleDraft } from './preferences.ts'

const NEW_RULE: SenderRuleDraft = {
  sender_pattern: '',
  match_type: 'exact',
  action: 'always_show',
  label: '',
}

const MATCH_TYPES = [
  { value: 'exact', label: 'Exact email' },
  { value: 'domain', label: 'Domain' },
]

const ACTIONS = [
  { value: 'always_show', label: 'Always Show' },
  { value: 'always_skip', label: 'Always Skip' },
  { value: 'ai_decide', label: 'Let Quorvin Decide' },
]

/** Lists the senders whose emails the assistant's reviews always show or always skip. */
export function SenderRules(props: ListProps) {
  const { lists, status, search, onSearch, onEditing } = props
  const [draft, setDraft] = useState<SenderRuleDraft | null>(null)
  const entryActions = usePreferenceEntryActions('sender-rules', 'Sender rule', props)
  const rules = lists.data?.sender_rules ?? []
  // Always pass the latest saved version of the rule. The form combines it with unsaved input.
  const current = rules.find(({ id }) => id === draft?.id)
  const openOrCloseRuleEditor = (newDraft: SenderRuleDraft | null) => {
    setDraft(newDraft)
    onEditing(newDraft && 'rule')
  }
  return (
    <>
      <ListTools {...props}>
        <Button
          size="small"
          icon="add"
          disabled={draft !== null}
          onClick={() => openOrCloseRuleEditor(NEW_RULE)}
        >
          Add Rule
        </Button>
      </ListTools>
      {draft && (
        <SenderRuleForm
          key={draft.id ?? 'new'}
          draft={current ? toRuleDraft(current) : draft}
          onSave={entryActions.save}
          onClose={() => openOrCloseRuleEditor(null)}
        />
      )}
      <ListStatusMessages
        loadState={lists}
        actionRunner={entryActions.action}
        count={rules.length}
        totalCount={countSenderRulesAndPriorityWatches(lists)}
        empty={{ title: `No ${status} sender rules.` }}
        onClear={search ? () => onSearch('') : null}
      >
        <List aria-busy={lists.isPreviousData}>
          {rules.map((rule) => (
            <Row
              key={rule.id}
              title={rule.label || rule.sender_pattern}
              note={formatSenderRuleDetails(rule)}
              actions={
                <>
                  {status === 'active' && (
                    <Button
                      tone="quiet"
                      size="small"
                      disabled={entryActions.action.busy || draft !== null}
                      onClick={() => openOrCloseRuleEditor(toRuleDraft(rule))}
                    >
                      Edit
                    </Button>
                  )}
                  {entryActions.renderArchiveOrRestoreButton(
                    rule,
                    rule.label || rule.sender_pattern,
                  )}
                </>
              }
            />
          ))}
        </List>
      </ListStatusMessages>
    </>
  )
}

const toRuleDraft = ({ hit_count: _, ...rule }: SenderRule): SenderRuleDraft => rule

const formatSenderRuleDetails = ({ sender_pattern, match_type, action, hit_count }: SenderRule) =>
  [sender_pattern, match_type, action.replaceAll('_', ' '), `matched ${hit_count} time(s)`].join(
    ' · ',
  )

interface RuleFormProps {
  onSave: (work: () => Promise<unknown>, message: string) => Promise<void>
  draft: SenderRuleDraft
  onClose: () => void
}

function SenderRuleForm({ draft, onSave, onClose }: RuleFormProps) {
  const saveRule = async (values: SenderRuleDraft) => {
    await onSave(
      () => saveSenderRule(values),
      draft.id ? 'Sender rule updated.' : 'Sender rule added.',
    )
    return draft.id ? values : draft
  }
  const form = useForm(draft, saveRule, { createsRecord: !draft.id, onSaved: onClose })
  return (
    <EditForm
      form={form}
      label={draft.id ? `Edit ${draft.label || draft.sender_pattern}` : 'Add a sender rule'}
      saveLabel={draft.id ? 'Save Changes' : 'Add Rule'}
      canSave={form.values.sender_pattern.trim() !== ''}
      noValidate
      onCancel={onClose}
    >
      <TextField
        label="Sender"
        placeholder="dana@whitfield.example or whitfield.example"
        inputMode="email"
        autoCapitalize="none"
        autoFocus
        {...form.field('sender_pattern')}
        assistantFieldName="ruleDraft.sender_pattern"
      />
      <TextField
        label="Friendly label (optional)"
        {...form.field('label')}
        assistantFieldName="ruleDraft.label"
      />
      <SelectField
        label="Matches"
        options={MATCH_TYPES}
        {...form.field('match_type')}
        assistantFieldName="ruleDraft.match_type"
      />
      <SelectField
        label="In reviews"
        options={ACTIONS}
        {...form.field('action')}
        assistantFieldName="ruleDraft.action"
      />
    </EditForm>
  )
}
