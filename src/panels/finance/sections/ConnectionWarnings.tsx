/*
 * Lists problems with provider connections. Each one can be passed to the assistant as a question
 * or followed up in the integrations, both through callbacks of the parent.
 */
import { Button, List, Row, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { FinanceAttention } from '../finance.ts'
import { getConnectionWarningPrompt } from '../prompts.ts'

interface ConnectionWarningsProps {
  warnings: FinanceAttention['connection_warnings']
  onAsk: (text: string) => void
  onOpenIntegrations: () => void
}

export function ConnectionWarnings({
  warnings,
  onAsk,
  onOpenIntegrations,
}: ConnectionWarningsProps) {
  if (warnings.length === 0) return null
  // The key of a row combines provider and message, so several warnings of one provider stay
  // distinct as long as their messages differ.
  return (
    <Section title="Connection warnings" collapsible="never" hidesTitleFromAssistant>
      <List>
        {warnings.map(({ provider, message }) => (
          <Row key={provider + message} title={titleCaseKey(provider)} note={message}>
            <Button size="small" onClick={() => onAsk(getConnectionWarningPrompt(provider))}>
              Ask Quorvin
            </Button>
            <Button size="small" tone="quiet" onClick={onOpenIntegrations}>
              Open Integrations
            </Button>
          </Row>
        ))}
      </List>
    </Section>
  )
}
