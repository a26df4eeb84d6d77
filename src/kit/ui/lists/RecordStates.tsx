import type { ReactNode } from 'react'
import type { Loaded } from '../../data/useLoad.ts'
import { ErrorNotices, type ErrorNoticesProps } from './ErrorNotices.tsx'
import { Skeleton, type SkeletonShape } from './Skeleton.tsx'

interface RecordStatesProps<Data> {
  load: Pick<Loaded<Data>, 'data' | 'error' | 'reload' | 'refreshing'>
  action?: ErrorNoticesProps['action']
  shape?: SkeletonShape
  children: (data: Data) => ReactNode
}

/**
 * A single record in all its states: loading, failed or loaded.
 * `<RecordStates load={plan}>{(plan) => <h3>{plan.title}</h3>}</RecordStates>`
 */
export const RecordStates = <Data,>(props: RecordStatesProps<Data>) => {
  const { load, action, shape = 'text', children } = props
  return (
    <>
      <ErrorNotices load={load} action={action} />
      {load.data === undefined ? !load.error && <Skeleton shape={shape} /> : children(load.data)}
    </>
  )
}
