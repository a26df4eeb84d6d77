import { useMemo } from 'react'
import { sanitizeAssistantHtml } from './sanitizeAssistantHtml.ts'
import './notice.css'

/** A notice that the service wrote in HTML. */
export function SystemNotificationHtml({ html }: { html: string }) {
  const markup = useMemo(() => sanitizeAssistantHtml(html), [html])
  return (
    <div className="qv-system-notification-html" dangerouslySetInnerHTML={{ __html: markup }} />
  )
}
