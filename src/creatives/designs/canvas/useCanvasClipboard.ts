import { useEffect, useEffectEvent } from 'react'
import { createUuid } from '../../../lib/ids.ts'
import type { DesignElement } from '../../document/records.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { getSelectedObjects } from '../session/objects.ts'
import {
  canEditSelectedObjects,
  COPY_OFFSET,
  deleteSelectedObjects,
  insertObjectCopies,
} from './actions.ts'
import { hasCanvasFocus } from './keys.ts'

/**
 * Objects that were copied on the canvas. They are kept in memory, and the system clipboard only
 * contains a token that refers to them.
 */
interface CopiedObjects {
  token: string
  /** The account and user that copied the objects. No one else can paste them. */
  scope: string
  objects: readonly DesignElement[]
  /** Distance between the original and the next pasted copy, in pixels of the page. */
  offset: number
}

let copied: CopiedObjects | null = null

const CLIPBOARD_TYPE = 'application/x-quorvin-creative-selection'

/** Copies, cuts and pastes objects while the canvas has the focus. */
export function useCanvasClipboard(svg: SVGSVGElement | null): void {
  const studio = useStudio()
  const { design, scope, toast } = studio
  const handleClipboardEvent = useEffectEvent((event: ClipboardEvent) => {
    const state = design.getState()
    if (!state.document || state.readOnly || state.gesture || !hasCanvasFocus(svg)) return
    const isHandled = event.type === 'paste' ? pasteObjects(event) : copyOrCutSelection(event)
    if (!isHandled) return
    event.preventDefault()
    event.stopPropagation()
  })

  function copyOrCutSelection({ type, clipboardData }: ClipboardEvent): boolean {
    const state = design.getState()
    const objects = getSelectedObjects(state)
    if (!scope || objects.length === 0 || (type === 'cut' && !canEditSelectedObjects(state)))
      return false
    const token = createUuid()
    const texts = objects.flatMap((object) => (object.type === 'text' ? object.text : []))
    try {
      if (!clipboardData) throw new Error('The clipboard isn’t available.')
      clipboardData.setData(CLIPBOARD_TYPE, token)
      clipboardData.setData('text/plain', texts.join('\n') || 'Quorvin artwork')
    } catch {
      toast('Clipboard access was unavailable. Your selection is unchanged.', 'warning')
      return false
    }
    copied = { token, scope, objects, offset: COPY_OFFSET }
    if (type === 'cut') deleteSelectedObjects(design)
    return true
  }

  /**
   * Pastes the copied objects. Returns false if something else is on the clipboard, which the
   * browser then pastes.
   */
  function pasteObjects({ clipboardData }: ClipboardEvent): boolean {
    const lastCopy = copied
    if (lastCopy?.scope !== scope || clipboardData?.getData(CLIPBOARD_TYPE) !== lastCopy.token)
      return false
    if (insertObjectCopies(studio, lastCopy.objects, lastCopy.offset))
      lastCopy.offset += COPY_OFFSET
    return true
  }

  useEffect(() => {
    const controller = new AbortController()
    for (const name of ['copy', 'cut', 'paste'] as const)
      document.addEventListener(name, handleClipboardEvent, { signal: controller.signal })
    return () => controller.abort()
  }, [])
}
