import { useState } from 'react'

/**
 * Calls `setSections` when a notice has opened this business, or something else. This happens during
 * the render, so that the previously expanded sections don't appear first. See `useExpandedSections`
 * for `openRequestId`.
 */
export function useOnOpenRequestChange(openRequestId: number, setSections: () => void) {
  const [handledRequestId, setHandledRequestId] = useState(openRequestId)
  if (openRequestId === handledRequestId) return
  setHandledRequestId(openRequestId)
  setSections()
}
