import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import {
  parseInteractivePreviewState,
  type InteractivePreviewState,
} from '../../../kit/context/index.ts'
import { buildPreviewDocument, PREVIEW_FEATURES } from './buildPreviewDocument.ts'
import { preventFocusStealing } from './preventFocusStealing.ts'
import '../../../kit/ui/media/paper-frame.css'

interface RunningPageProps {
  html: string
  /**
   * Value that the page in the iframe includes in all its messages, so that messages from other
   * pages can be ignored.
   */
  token: string
  onReport: (state: InteractivePreviewState | null) => void
}

/** Runs a previewed HTML page in a sandboxed iframe. Each restart renders a new iframe. */
export function InteractivePageFrame({ html, token, onReport }: RunningPageProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [content] = useState(() => buildPreviewDocument(html, token))
  const report = useEffectEvent((state: InteractivePreviewState | null) => onReport(state))
  const [isEnded, setEnded] = useState(false)
  useEffect(() => {
    const stopPageAndReportError = () => {
      flushSync(() => setEnded(true))
      report({ text: '', controls: '', lastAction: '', error: TOOK_KEYBOARD })
    }
    return frame.current ? preventFocusStealing(frame.current, stopPageAndReportError) : undefined
  }, [])
  useEffect(() => {
    // Sandboxed pages all have the same origin, "null", so identify them by the frame and the
    // token.
    const handleMessage = (event: MessageEvent<{ token?: unknown } | null>) => {
      // Only parse a message after this check, because other pages could send a flood of them.
      if (event.source !== frame.current?.contentWindow || event.data?.token !== token) return
      const state = parseInteractivePreviewState(event.data)
      if (state) report(state)
    }
    window.addEventListener('message', handleMessage)
    return () => {
      window.removeEventListener('message', handleMessage)
      report(null)
    }
  }, [token])
  if (isEnded) return null
  return (
    <iframe
      ref={frame}
      className="qv-paper-frame"
      title="Quorvin interactive preview"
      sandbox="allow-scripts"
      referrerPolicy="no-referrer"
      allow={PREVIEW_FEATURES}
      srcDoc={content}
    />
  )
}

const TOOK_KEYBOARD = 'The preview kept taking over your keyboard, so we stopped it.'
