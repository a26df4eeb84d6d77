import type { ComponentProps, ComponentType } from 'react'
import { lazyComponent } from './lazyComponent.tsx'
import { CodeLoadError } from './lists/CodeLoadError.tsx'
import { Skeleton } from './lists/Skeleton.tsx'

/**
 * A tab or section whose code is loaded when it is first displayed:
 * `lazySection(() => import('./SettingsTab.tsx'), { shape: 'text' })`.
 */
export const lazySection = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  skeletonProps: ComponentProps<typeof Skeleton> = {},
) =>
  lazyComponent(
    load,
    () => <Skeleton {...skeletonProps} />,
    (onRetry, failure) => (
      <CodeLoadError title="This section could not be loaded" failure={failure} onRetry={onRetry} />
    ),
  )
