import type { ComponentProps, ComponentType } from 'react'
import { lazyPiece } from './lazyPiece.tsx'
import { MissingCode } from './lists/MissingCode.tsx'
import { Skeleton } from './lists/Skeleton.tsx'

/**
 * A tab or section whose code is loaded when it is first displayed:
 * `lazyPart(() => import('./SettingsTab.tsx'), { shape: 'text' })`.
 */
export const lazyPart = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  outline: ComponentProps<typeof Skeleton> = {},
) =>
  lazyPiece(
    load,
    () => <Skeleton {...outline} />,
    (onRetry, failure) => (
      <MissingCode title="This part could not be loaded" failure={failure} onRetry={onRetry} />
    ),
  )
