import type { ComponentProps, ComponentType } from 'react'
import { Button, EmptyState, lazyPiece, Skeleton } from '../../kit/ui/index.ts'

/** A tab or a section, whose code comes when it is first shown. */
export const lazyPart = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  shape?: ComponentProps<typeof Skeleton>['shape'],
) =>
  lazyPiece(
    load,
    () => <Skeleton shape={shape} />,
    (retry) => (
      <div role="alert">
        <EmptyState
          icon="warning"
          title="This part of Creatives could not be loaded"
          text="Check your connection, then try again."
          action={<Button onClick={retry}>Try again</Button>}
        />
      </div>
    ),
  )
