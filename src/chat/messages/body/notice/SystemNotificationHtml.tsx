import { Markup } from '../../../../kit/ui/index.ts'
import { sanitizeAssistantHtml } from './sanitizeAssistantHtml.ts'
import './notice.css'

/** A notice that the service wrote in HTML. */
export const SystemNotificationHtml = ({ html }: { html: string }) => (
  <Markup className="qv-system-notification-html" html={html} clean={sanitizeAssistantHtml} />
)
