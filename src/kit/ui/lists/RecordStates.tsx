/*
 * Chooses what to render from `data` and `error`, with the error notices placed before the
 * skeleton or the record.
 */
import type { ReactNode } from 'react'
import type { Loaded } from '../../data/useLoad.ts'
import { ErrorNotices, type ErrorNoticesProps } from './ErrorNotices.tsx'
import { Skeleton, type SkeletonShape } from './Skeleton.tsx'

interface RecordStatesProps<Data> {
  /**
   * An error without data suppresses the skeleton, while an error with data leaves the record in
   * place.
   */
  loadState: Pick<Loaded<Data>, 'data' | 'error' | 'reload' | 'refreshing'>
  actionRunner?: ErrorNoticesProps['actionRunner']
  shape?: SkeletonShape
  /**
   * Called only when `data` isn't undefined, so null, 0 or an empty list counts as loaded.
   */
  children: (data: Data) => ReactNode
}

/**
 * A single record in all its states: loading, failed or loaded.
 * `<RecordStates loadState={plan}>{(plan) => <h3>{plan.title}</h3>}</RecordStates>`
 */
export const RecordStates = <Data,>(props: RecordStatesProps<Data>) => {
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
