import { getPhoneLink } from '../../../lib/phone.ts'
import { joinClassNames } from '../joinClassNames.ts'
import './support-callout.css'

const phone = import.meta.env['VITE_SUPPORT_PHONE'] as string | undefined
const email = import.meta.env['VITE_SUPPORT_EMAIL'] as string | undefined

interface SupportCalloutProps {
  /** Text before and after our contact details: `['Need a hand?', '.']`. */
  surroundingTexts?: readonly [before: string, after: string]
  className?: string
}

const DEFAULT_TEXTS = [
  "Stuck? We'll do it with you.",
  ' — connecting accounts is something we help with every day.',
] as const

/**
 * Shows the phone number and email address of our support, next to the steps for connecting
 * accounts and importing data.
 */
export function SupportCallout({
  surroundingTexts = DEFAULT_TEXTS,
  className,
}: SupportCalloutProps) {
  if (!phone || !email) return null
  return (
    <p className={joinClassNames('qv-support-callout qv-shape-container', className)}>
      <strong>{surroundingTexts[0]}</strong> Call <a href={getPhoneLink(phone)}>{phone}</a> or email{' '}
      <a href={`mailto:${email}`}>{email}</a>
      {surroundingTexts[1]}
    </p>
  )
}
