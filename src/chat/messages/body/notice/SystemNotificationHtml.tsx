import { SanitizedHtml } from '../../../../kit/ui/index.ts'
import { sanitizeAssistantHtml } from './sanitizeAssistantHtml.ts'
import './notice.css'

/** A notification that the service has written in HTML. */
export const SystemNotificationHtml = ({ html }: { html: string }) => (
  <SanitizedHtml
    className="qv-system-notification-html"
    html={html}
    sanitize={sanitizeAssistantHtml}
  />
)
