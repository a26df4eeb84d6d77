import { useMemo } from 'react'
import { buildPreviewWithoutScripts } from './buildPreviewDocument.ts'
import '../../../kit/ui/media/paper-frame.css'

/**
 * Shows an HTML page without running its scripts, because they could slow down the browser before
 * the user has decided to start the page.
 */
export default function StaticPage({ html, title }: { html: string; title: string }) {
  const content = useMemo(() => buildPreviewWithoutScripts(html), [html])
  return (
    <iframe
      className="qv-paper-frame"
      title={title}
      sandbox=""
      referrerPolicy="no-referrer"
      srcDoc={content}
    />
  )
}
