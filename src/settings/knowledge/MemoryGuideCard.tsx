/*
 * Static help about storing company knowledge, with a button that hands over to the owner through
 * onOpen. It reads and saves nothing; the examples come from a fixed table.
 */
import { ListChecks } from 'lucide-react'
import { Button } from '../../kit/ui/index.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'

/**
 * Pairs of a key's ending and what is stored there. The list puts 'knowledge::acme::' in front, so
 * 'hr::pto_policy' is shown as 'knowledge::acme::hr::pto_policy'; don't include the prefix here.
 * The endings also serve as React keys and must be unique. Each description follows its key on the
 * same line, hence the lower-case start. The const assertion keeps every entry a two-part tuple
 * for the destructuring in the list.
 */
const USE_CASES = [
  ['services::web_design', 'what a website costs and includes'],
  ['company::history', 'how it all began'],
  ['rates::hourly_rates', 'your hourly rates, by customer'],
  ['hr::pto_policy', 'time off and how to request it'],
  ['hr::onboarding', 'a new colleague’s first week'],
  ['tools::equipment_list', 'what you own and where it’s kept'],
  ['clients::vip_accounts', 'who gets called back first'],
  ['processes::support_workflow', 'what happens to a complaint'],
] as const

/** Explains how to store detailed company knowledge in the Memory Manager. */
export const MemoryGuideCard = ({ onOpen }: { onOpen: () => void }) => (
  <SettingsCard title="Deep Knowledge via Memory Manager">
    <p>
      Store detailed company knowledge, such as price lists, policies, and procedures, in the Memory
      Manager. The assistant looks it up when needed.
    </p>
    <div className="qv-settings-guide qv-shape-container">
      <h4>How It Works</h4>
      <p>
        Store company-wide knowledge in <code>GLOBAL</code> or <code>STAFF</code> threads.
      </p>
      <h4>Formatting</h4>
      <p>
        <code>knowledge::[company]::[category]::[topic]</code>
      </p>
      <dl>
        <dt>Thread</dt>
        <dd>GLOBAL for everyone, STAFF for your team</dd>
        <dt>Key</dt>
        <dd>
          <code>knowledge::acme_corp::company::company_history</code>
        </dd>
        <dt>Value</dt>
        <dd>The information itself, in full sentences</dd>
        <dt>Audience</dt>
        <dd>Who can see it in answers</dd>
        <dt>Tags</dt>
        <dd>
          <code>history, about, founded</code>
        </dd>
      </dl>
    </div>
    <div className="qv-settings-guide qv-shape-container">
      <h4>Example Use Cases</h4>
      <ul>
        {USE_CASES.map(([key, holds]) => (
          <li key={key}>
            <code>knowledge::acme::{key}</code> {holds}
          </li>
        ))}
      </ul>
    </div>
    <div>
      <Button icon={<ListChecks />} onClick={onOpen}>
        Open Memory Manager
      </Button>
    </div>
  </SettingsCard>
)
