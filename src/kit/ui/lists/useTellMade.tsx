import { useEffect, useEffectEvent } from 'react'
import type { MadeRecord } from '../../panels/index.ts'
import { Button } from '../controls/Button.tsx'
import { useTell } from './useTell.ts'

/** For a list that comes in pages: a record that was just made may stand on none that is shown. */
export function useTellMade(made: MadeRecord | undefined, onOpen: (id: number) => void): void {
  const tell = useTell(Infinity)
  const say = useEffectEvent(({ id, name }: MadeRecord) =>
    tell(
      <>
        “{name}” is saved.{' '}
        <Button size="small" tone="quiet" onClick={() => onOpen(id)}>
          Open
        </Button>
      </>,
    ),
  )
  useEffect(() => {
    if (made) say(made)
  }, [made])
}
