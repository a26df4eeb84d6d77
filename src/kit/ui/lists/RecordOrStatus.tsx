import type { ReactNode } from 'react'
import type { Loaded } from '../../data/useLoad.ts'
import { ErrorNotices, type ErrorNoticesProps } from './ErrorNotices.tsx'
import { Skeleton, type SkeletonShape } from './Skeleton.tsx'

interface RecordOrStatusProps<Data> {
  loadState: Pick<Loaded<Data>, 'data' | 'error' | 'reload' | 'refreshing'>
  actionRunner?: ErrorNoticesProps['actionRunner']
  shape?: SkeletonShape
  children: (data: Data) => ReactNode
}

/**
 * Displays a single record, or a placeholder while it is loading. Errors are displayed above it.
 * `<RecordOrStatus loadState={plan}>{(plan) => <h3>{plan.title}</h3>}</RecordOrStatus>`
 */
export const RecordOrStatus = <Data,>(props: RecordOrStatusProps<Data>) => {
  const { loadState, actionRunner, shape = 'text', children } = props
  return (
    <>
      <ErrorNotices loadState={loadState} actionRunner={actionRunner} />
      {loadState.data === undefined
        ? !loadState.error && <Skeleton shape={shape} />
        : children(loadState.data)}
    </>
  )
}
