/*
 * Switches between three views: the editor while a rule is being edited, an invitation if there
 * are no rules, and otherwise the list with its counts. The rules belong to the parent, and the
 * only state here is which rule is open. Saving goes through the parent's onSaved, which is
 * expected to supply the rules that are shown next.
 */
import { useState } from 'react'
import {
  Badge,
  Button,
  EmptyState,
  HintText,
  List,
  Row,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { getMailboxActionLabel } from '../actions.tsx'
import { readCriteria, type EmailRule } from './emailRules.ts'
import { EmailRuleEditor } from './EmailRuleEditor.tsx'

interface EmailRulesProps {
  inboxUuid: string
  rules: readonly EmailRule[]
  allowedActions: readonly string[] | null
  onSaved: () => Promise<unknown>
}

/**
 * Has no id, which is how the editor recognizes a new rule. The scope of null means that the user
 * hasn't chosen one yet.
 */
const NEW_RULE: EmailRule = {
  name: '',
  active: true,
  scope: null,
  criteria: readCriteria({}),
  actions: [{ action: 'alert' }],
}

/** Lists the user's rules for incoming emails, and opens them for editing. */
export function EmailRules({ inboxUuid, rules, allowedActions, onSaved }: EmailRulesProps) {
  const [editedRule, setEditedRule] = useState<EmailRule | null>(null)
  const newRuleButton = (
    <Button tone="primary" size="small" icon="add" onClick={() => setEditedRule(NEW_RULE)}>
      Create a rule
    </Button>
  )
  // Must come before the check for an empty list, or the first rule could never be created. If the
  // open rule is no longer in the list, the editor continues with the copy from when it was
  // opened.
  if (editedRule)
    return (
      <EmailRuleEditor
        key={editedRule.id ?? 'new'}
        inboxUuid={inboxUuid}
        // Always pass the latest saved version of the rule. The form combines it with unsaved
        // input.
        rule={rules.find(({ id }) => id === editedRule.id) ?? editedRule}
        allowedActions={allowedActions}
        onSaved={onSaved}
        onClose={() => setEditedRule(null)}
      />
    )
  if (rules.length === 0)
    return (
      <EmptyState
        icon="settings"
        title="Make repeat emails easier"
        text="Choose a client or topic, then an action. For example: when a client emails, alert me and prepare a reply draft."
        action={newRuleButton}
      />
    )
  const activeCount = rules.filter((rule) => rule.active).length
  return (
    <>
      <Toolbar className="qv-mailbox-toolbar">
        <HintText as="span">
          {activeCount} active · {rules.length - activeCount} paused
        </HintText>
        {newRuleButton}
      </Toolbar>
      <List>
        {rules.map((rule) => (
          <Row
            key={rule.id}
            startContent="settings"
            title={rule.name}
            note={rule.actions.map(({ action }) => getRuleActionLabel(action)).join(' · ')}
            endContent={
              <Badge tone={rule.active ? 'accent' : 'neutral'}>
                {rule.active ? 'On' : 'Paused'}
              </Badge>
            }
            onOpen={() => setEditedRule(rule)}
          />
        ))}
      </List>
    </>
  )
}

/**
 * Alerts are named here, and every other key is passed on to the labels for mailbox actions.
 */
const getRuleActionLabel = (action: string) =>
  action === 'alert' ? 'Bell alert' : getMailboxActionLabel(action)
