import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  EditForm,
  List,
  ListOrStatus,
  Row,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { countRulesAndWatches, EntryListToolbar, type EntryListProps } from './EntryListToolbar.tsx'
import { saveSenderRule, type SenderRule, type SenderRuleDraft } from './preferences.ts'
import { ArchiveOrRestoreButton, useEntryActions } from './useEntryActions.tsx'
import { useEntryForm } from './useEntryForm.ts'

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
export function SenderRules({
  filteredRulesAndWatches,
  filter,
  onSaved,
  onEditing,
}: EntryListProps) {
  const { status, search } = filter
  const rules = filteredRulesAndWatches.data?.sender_rules ?? []
  const {
    editedEntry: editedRule,
    openForm,
    closeForm,
  } = useEntryForm<SenderRuleDraft>({
    kind: 'rule',
    savedEntries: rules.map(toRuleDraft),
    onEditing,
  })
  const entryActions = useEntryActions({
    kind: 'rule',
    entryLabel: 'Sender rule',
    status,
    onSaved,
  })
  return (
    <>
      <EntryListToolbar filter={filter}>
        <Button
          size="small"
          icon="add"
          disabled={editedRule !== null}
          onClick={() => openForm(NEW_RULE)}
        >
          Add Rule
        </Button>
      </EntryListToolbar>
      {editedRule && (
        <SenderRuleForm
          key={editedRule.id ?? 'new'}
          initialRule={editedRule}
          saveAndReload={entryActions.saveAndReload}
          onClose={closeForm}
        />
      )}
      <ListOrStatus
        loadState={filteredRulesAndWatches}
        actionRunner={entryActions.archiveAction}
        count={rules.length}
        totalCount={countRulesAndWatches(filteredRulesAndWatches)}
        empty={{ title: `No ${status} sender rules.` }}
        onClear={search ? () => filter.changeSearch('') : null}
      >
        <List aria-busy={filteredRulesAndWatches.isPreviousData}>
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
                      disabled={entryActions.archiveAction.busy || editedRule !== null}
                      onClick={() => openForm(toRuleDraft(rule))}
                    >
                      Edit
                    </Button>
                  )}
                  <ArchiveOrRestoreButton
                    entry={rule}
                    entryName={rule.label || rule.sender_pattern}
                    entryActions={entryActions}
                  />
                </>
              }
            />
          ))}
        </List>
      </ListOrStatus>
    </>
  )
}

const toRuleDraft = ({ hit_count: _, ...rule }: SenderRule): SenderRuleDraft => rule

const formatSenderRuleDetails = ({ sender_pattern, match_type, action, hit_count }: SenderRule) =>
  [sender_pattern, match_type, action.replaceAll('_', ' '), `matched ${hit_count} time(s)`].join(
    ' · ',
  )

interface RuleFormProps {
  initialRule: SenderRuleDraft
  /** Runs the request that saves the rule, shows the message, and reloads the lists. */
  saveAndReload: (sendRequest: () => Promise<unknown>, message: string) => Promise<void>
  onClose: () => void
}

function SenderRuleForm({ initialRule, saveAndReload, onClose }: RuleFormProps) {
  const isNew = !initialRule.id
  const saveRule = async (values: SenderRuleDraft) => {
    await saveAndReload(
      () => saveSenderRule(values),
      isNew ? 'Sender rule added.' : 'Sender rule updated.',
    )
    // The form continues with the returned values. After adding a rule, these are the initial ones.
    return isNew ? initialRule : values
  }
  const form = useForm(initialRule, saveRule, { createsRecord: isNew, onSaved: onClose })
  return (
    <EditForm
      form={form}
      label={
        isNew ? 'Add a sender rule' : `Edit ${initialRule.label || initialRule.sender_pattern}`
      }
      saveLabel={isNew ? 'Add Rule' : 'Save Changes'}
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
