/*
 * Shows whether Confidential Mode is on, what it restricts and, for users with permission, a
 * button to turn it on. Both the roster and that button depend on getDisclosureIfComplete, so the
 * mode isn't offered without showing what it turns off. The button opens a dialog that sends the
 * request itself and reports the result through onEnabled. The card keeps no copy of the new
 * status, so its display changes when the owner passes one in.
 */
import { useState } from 'react'
import { Button, Notice } from '../../kit/ui/index.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../lib/time.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import {
  isRegulatedIndustry,
  getDisclosureIfComplete,
  type ConfidentialStatus,
} from './confidentialMode.ts'
import { EnableConfidentialModeDialog } from './EnableConfidentialModeDialog.tsx'
import { DisclosureList } from './DisclosureList.tsx'

interface ConfidentialModeCardProps {
  status: ConfidentialStatus
  canManage: boolean
  accountName: string
  industry: string | null
  onEnabled: (status: ConfidentialStatus) => void
}

/** Explains Confidential Mode. Users who have permission can turn it on here. */
export function ConfidentialModeCard(props: ConfidentialModeCardProps) {
  const { status, canManage, accountName, industry, onEnabled } = props
  const [isWarningOpen, setWarningOpen] = useState(false)
  // Null if the disclosure is missing or incomplete, for example if image_models is empty. An
  // error notice then replaces the list, and the enable button stays hidden even if canManage is
  // true.
  const disclosure = getDisclosureIfComplete(status)
  const isOn = status.enabled
  // There is no setter, so this keeps the value from the first render. If the card mounts with the
  // mode off, wasOn stays false after enabling, and the success notice gets no aria-live override.
  const [wasOn] = useState(isOn)
  const since = parseTimeFromService(status.enabled_at)
  // Ignores case and treats null as unregulated. Only 'healthcare' and 'legal' pass, which is why
  // the notice below can choose between just two texts.
  const isRegulated = isRegulatedIndustry(industry)
  return (
    <SettingsCard title="Confidential Mode" initiallyOpen isHighlighted={isRegulated}>
      {isRegulated && !isOn && (
        <Notice>
          {industry?.toLowerCase() === 'healthcare'
            ? 'Healthcare practices handling patient information should enable these HIPAA-aligned processing restrictions.'
            : 'Legal practices handling confidential client information should enable Quorvin’s strictest processing restrictions.'}
        </Notice>
      )}
      {isOn && (
        // Screen readers should only announce this notice if the mode was just turned on, not
        // whenever the settings open.
        <Notice tone="success" aria-live={wasOn ? 'off' : undefined}>
          <strong>
            Confidential Mode active
            {since && ` since ${formatDateWithOptions(since, DAY)}`}
          </strong>
          <br />
          This account remains permanently restricted to its approved processing roster.
        </Notice>
      )}
      <h4>
        Confidential Mode — for healthcare practices requiring HIPAA-aligned safeguards and legal
        practices with strict client confidentiality requirements.
      </h4>
      <p>
        When enabled, Quorvin permanently applies stricter provider and feature controls to support
        those compliance obligations:
      </p>
      {disclosure ? (
        <DisclosureList disclosure={disclosure} />
      ) : (
        <Notice tone="error">
          Confidential Mode’s provider and model roster is temporarily unavailable. An administrator
          must refresh the server configuration before this mode can be enabled.
        </Notice>
      )}
      {!isOn && canManage && disclosure && (
        <div>
          <Button icon="lock" onClick={() => setWarningOpen(true)}>
            Enable Confidential Mode
          </Button>
        </div>
      )}
      {!isOn && !canManage && <p>An account owner or administrator can enable this protection.</p>}
      {isWarningOpen && (
        <EnableConfidentialModeDialog
          accountName={accountName}
          onClose={() => setWarningOpen(false)}
          onEnabled={onEnabled}
        />
      )}
    </SettingsCard>
  )
}

const DAY: Intl.DateTimeFormatOptions = { month: 'long', day: 'numeric', year: 'numeric' }
