import { UiIcon } from '../../../kit/icons/index.ts'
import { Section } from '../../../kit/ui/index.ts'
import { getDisplayedPhoneNumber, type PhoneAgentState } from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'
import { PhoneNumberSetup } from './PhoneNumberSetup.tsx'

interface PhoneAgentProps {
  agent: PhoneAgentState
  settings: Settings
  /** Whether a link has opened this section. The instructions are then expanded. */
  isFocused: boolean
}

/** The assistant that answers the company's calls, with instructions for forwarding calls to it. */
export function PhoneAgentSettings({ agent, settings, isFocused }: PhoneAgentProps) {
  const number = getDisplayedPhoneNumber(agent)
  return (
    <>
      {agent.enabled && (
        <>
          <div className="qv-agent-number qv-shape-container">
            <small>Your AI Phone Number</small>
            <strong>{number}</strong>
            <p>
              Callers to this number reach your AI phone agent 24/7. It answers questions, creates
              service requests, books appointments, and notifies your team.
            </p>
          </div>
          <Section
            title="How to Set Up Your Phone Agent"
            icon="play"
            initiallyOpen={isFocused}
            hidesTitleFromAssistant
          >
            <CallForwardingInstructions
              displayedNumber={number}
              dialedNumber={agent.number || number}
            />
          </Section>
        </>
      )}
      {!agent.enabled && !agent.can_change && (
        <p>No phone number yet. An administrator can choose one.</p>
      )}
      <PhoneNumberSetup agent={agent} settings={settings} />
    </>
  )
}

function CallForwardingInstructions({
  displayedNumber,
  dialedNumber,
}: {
  displayedNumber: string
  dialedNumber: string
}) {
  const carriers = [
    ['AT&T:', `Dial *92, then ${displayedNumber}, then #. To cancel: *93#`],
    ['T-Mobile:', `Dial **61*${dialedNumber}**30# (forwards after 30 sec). To cancel: ##61#`],
    ['Verizon:', `Dial *71, then ${displayedNumber}. To cancel: *73`],
    ['Grasshopper:', `Extensions → Your Extension → "If Unanswered" → enter ${displayedNumber}`],
    [
      'RingCentral:',
      `Settings → Call Handling → "When unanswered" → Forward to → enter ${displayedNumber}`,
    ],
    ['Google Voice:', `Settings → Calls → "Forward calls to" → add ${displayedNumber}`],
    [
      'Vonage:',
      `Admin portal → Extensions → Call Forwarding → "On no answer" → enter ${displayedNumber}`,
    ],
  ]
  return (
    <div className="qv-agent-ways">
      <h4>Option 1: Call Forwarding (Recommended)</h4>
      <p>
        Keep your existing business number. Set up &quot;no answer&quot; or &quot;after hours&quot;
        forwarding to your AI number. Callers dial the same number they always have — if your team
        doesn&apos;t pick up, the AI answers.
      </p>
      <h5>Setup by carrier:</h5>
      <dl>
        {carriers.map(([carrier, line]) => (
          <div key={carrier}>
            <dt>{carrier}</dt>
            <dd>{line}</dd>
          </div>
        ))}
      </dl>
      <h4>Option 2: Publish as Your After-Hours Number</h4>
      <p>
        Add your AI number to your website, Google Business listing, and voicemail greeting as your
        &quot;24/7 line&quot; or &quot;after-hours number.&quot; Callers reach the AI directly
        anytime.
      </p>
      <h4>Option 3: Use as Your Primary Business Number</h4>
      <p>
        For businesses without a dedicated receptionist, use this as your main phone number. The AI
        handles all incoming calls, creates service requests, checks your calendar, and notifies
        your team immediately when someone needs a callback.
      </p>
      <p>
        <UiIcon name="bulb" /> <strong>Tip:</strong> Start with Option 1 — call forwarding lets you
        test with real callers without changing your published number.
      </p>
    </div>
  )
}
