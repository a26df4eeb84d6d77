import { useEffect, useEffectEvent } from 'react'
import { uuid } from '../../../lib/ids.ts'
import type { DesignElement } from '../../document/records.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { selectedObjects } from '../session/objects.ts'
import { canChangeSelection, COPY_OFFSET, deleteSelection, insertObjectCopies } from './actions.ts'
import { hasCanvasFocus } from './keys.ts'

/** The copied objects, in memory. The system clipboard only contains their token. */
interface Copied {
  token: string
  /** The account and user that copied them. No one else can paste them. */
  scope: string
  objects: readonly DesignElement[]
  /** Offset of the next copy. */
  offset: number
}

let copied: Copied | null = null

const TYPE = 'application/x-quorvin-creative-selection'

/** Copies, cuts and pastes objects while the canvas has the focus. */
export function useCanvasClipboard(svg: SVGSVGElement | null): void {
  const studio = useStudio()
  const { design, scope, toast } = studio
  const take = useEffectEvent((event: ClipboardEvent) => {
    const open = design.getState()
    if (!open.document || open.readOnly || open.gesture || !hasCanvasFocus(svg)) return
    const done = event.type === 'paste' ? paste(event) : copy(event)
    if (!done) return
    event.preventDefault()
    event.stopPropagation()
  })

  function copy({ type, clipboardData }: ClipboardEvent): boolean {
    const open = design.getState()
    const objects = selectedObjects(open)
    if (!scope || objects.length === 0 || (type === 'cut' && !canChangeSelection(open)))
      return false
    const token = uuid()
    const texts = objects.flatMap((object) => (object.type === 'text' ? object.text : []))
    try {
      if (!clipboardData) throw new Error('There is no clipboard.')
      clipboardData.setData(TYPE, token)
      clipboardData.setData('text/plain', texts.join('\n') || 'Quorvin artwork')
    } catch {
      toast('Clipboard access was unavailable. Your selection is unchanged.', 'warning')
      return false
    }
    copied = { token, scope, objects, offset: COPY_OFFSET }
    if (type === 'cut') deleteSelection(design)
    return true
  }

  /** Returns false if something else was copied since, and leaves that to the browser. */
  function paste({ clipboardData }: ClipboardEvent): boolean {
    const own = copied
    if (own?.scope !== scope || clipboardData?.getData(TYPE) !== own.token) return false
    if (insertObjectCopies(studio, own.objects, own.offset)) own.offset += COPY_OFFSET
    return true
  }

  useEffect(() => {
    const listening = new AbortController()
    for (const name of ['copy', 'cut', 'paste'] as const)
      document.addEventListener(name, take, { signal: listening.signal })
    return () => listening.abort()
  }, [])
}
