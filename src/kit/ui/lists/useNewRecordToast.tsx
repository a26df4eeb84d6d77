import { use, useEffect, useEffectEvent, useRef } from 'react'
import { onAppEvent } from '../../../lib/events.ts'
import { OpenContext } from '../../context/panelContexts.ts'
import type { Resource } from '../../context/resources.ts'
import { Button } from '../controls/Button.tsx'
import { useToast } from '../../data/useToast.ts'

/**
 * Shows a toast with an "Open" button after a record was created. Use it for lists with several
 * pages, because the new record may be on another page.
 */
export function useNewRecordToast(
  resource: Resource | 'blog_posts',
  onOpen: (id: number, name: string) => void,
): void {
  const toast = useToast(Infinity)
  const isOpen = use(OpenContext)
  /**
   * The record that was just created, until its toast appears. The toast waits until the user has
   * returned from the form to the list, because only a visible list can open the record.
   */
  const newRecord = useRef<{ id: number; name: string }>(null)
  const showToast = useEffectEvent(() => {
    if (!isOpen || !newRecord.current) return
    const { id, name } = newRecord.current
    newRecord.current = null
    toast(
      <>
        “{name}” is saved.{' '}
        <Button size="small" tone="quiet" onClick={() => onOpen(id, name)}>
          Open
        </Button>
      </>,
    )
  })
  useEffect(
    () =>
      onAppEvent('quorvin:record-made', ({ resource: list, id, name }) => {
        if (list !== resource || !id || !name) return
        newRecord.current = { id, name }
        showToast()
      }),
    [resource],
  )
  useEffect(() => showToast(), [isOpen])
}
