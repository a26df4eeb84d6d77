import { useEffect, useEffectEvent, useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  EditFormDialog,
  HintText,
  preventSubmitOnEnter,
  ModalDialog,
  Notice,
  TextAreaField,
  TextField,
  type NoticeTone,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { sharePlan, type ShareResult } from './sharing.ts'

interface SharePlanDialogProps {
  plan: { id: number; name: string }
  onClose: () => void
}

const AUTO_CLOSE_MS = 2400

/** Sends a plan by email, and shows the result for each address. */
export function SharePlanDialog({ plan, onClose }: SharePlanDialogProps) {
  const [result, setResult] = useState<ShareResult | null>(null)
  const form = useForm(
    { shareEmails: '', shareMessage: '' },
    async (values) => {
      setResult(await sharePlan(plan.id, values.shareEmails.trim(), values.shareMessage.trim()))
      return values
    },
    { createsRecord: true },
  )
  if (result) return <PlanShareResultDialog plan={plan} result={result} onClose={onClose} />
  return (
    <EditFormDialog
      form={form}
      title="Share Plan"
      saveLabel={form.saving ? 'Sending…' : 'Send'}
      canSave={form.values.shareEmails.trim() !== ''}
      onKeyDownCapture={preventSubmitOnEnter}
      onClose={onClose}
    >
      <HintText>{plan.name}</HintText>
      <TextField
        label="Recipients"
        inputMode="email"
        placeholder="tom@brightwater.example, dana@whitfield.example"
        help="Separate multiple addresses with commas or spaces."
        data-qv-focus-first=""
        {...form.field('shareEmails')}
      />
      <TextAreaField
        label="Personal Message (optional)"
        placeholder="Optional note that appears at the top of the email…"
        maxLength={2000}
        {...form.field('shareMessage')}
      />
      <HintText>
        Recipients will see the plan name, dates, instructions, and full content. Replies go to your
        email address.
      </HintText>
    </EditFormDialog>
  )
}

interface ResultProps extends SharePlanDialogProps {
  result: ShareResult
}

function PlanShareResultDialog({ plan, result, onClose }: ResultProps) {
  const { sent, failed, invalid } = result
  const hasSucceeded = failed.length === 0 && invalid.length === 0
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!hasSucceeded) return undefined
    const timer = setTimeout(() => close(), AUTO_CLOSE_MS)
    return () => clearTimeout(timer)
  }, [hasSucceeded])
  return (
    <ModalDialog title="Share Plan" note={<p>{plan.name}</p>} onClose={onClose}>
      <div className="qv-plan-shared">
        <Addresses
          tone="success"
          title={`Sent to ${formatCountWithNoun(sent.length, 'recipient')}`}
          lines={sent.map((email) => `✓ ${email}`)}
        />
        <Addresses
          tone="warning"
          title={`Failed to send to ${failed.length}`}
          lines={failed.map(({ email, reason }) => `✕ ${email}: ${reason}`)}
        />
        <Addresses
          tone="error"
          title={`Invalid addresses (${invalid.length})`}
          lines={invalid.map((email) => `✕ ${email}`)}
        />
      </div>
      <DialogFooter>
        <Button tone="primary" onClick={onClose}>
          Done
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

interface AddressesProps {
  tone: NoticeTone
  title: string
  lines: readonly string[]
}

const Addresses = ({ tone, title, lines }: AddressesProps) =>
  lines.length > 0 && (
    <Notice tone={tone}>
      <strong>{title}</strong>
      <ul className="qv-plan-addresses">
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </Notice>
  )
