import { classes } from '../classes.ts'
import './support-callout.css'

const phone = import.meta.env['VITE_SUPPORT_PHONE'] as string | undefined
const email = import.meta.env['VITE_SUPPORT_EMAIL'] as string | undefined

/** Stands beside the steps of connections and imports, where people get stuck. */
export function SupportCallout({ className }: { className?: string }) {
  if (!phone || !email) return null
  return (
    <p className={classes('qv-support-callout qv-shape-container', className)}>
      <strong>Stuck? We&apos;ll do it with you.</strong> Call{' '}
      <a href={`tel:${phone.replace(/[^+\d]/g, '')}`}>{phone}</a> or email{' '}
      <a href={`mailto:${email}`}>{email}</a> — connecting accounts is something we help with every
      day.
    </p>
  )
}
