import { use, useEffect, useEffectEvent, useRef } from 'react'
import { onAppEvent } from '../../../lib/events.ts'
import { OpenContext } from '../../context/panelContexts.ts'
import type { Resource } from '../../context/resources.ts'
import { Button } from '../controls/Button.tsx'
import { useToast } from '../../data/useToast.ts'

/**
 * For a list with several pages: a new record may be on another page, so a toast offers to open it.
 */
export function useNewRecordToast(
  resource: Resource | 'blog_posts',
  onOpen: (id: number, name: string) => void,
): void {
  const toast = useToast(Infinity)
  const isOpen = use(OpenContext)
  /**
   * The saved record, until the user has returned from its form. The toast only appears then,
   * because only an open list can open the record.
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
