import type { ReactNode } from 'react'
import type { Loaded } from '../../data/useLoad.ts'
import { Failures, type FailuresProps } from './Failures.tsx'
import { Skeleton, type Shape } from './Skeleton.tsx'

interface RecordStatesProps<Data> {
  load: Pick<Loaded<Data>, 'data' | 'error' | 'reload' | 'refreshing'>
  action?: FailuresProps['action']
  shape?: Shape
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
      <Failures load={load} action={action} />
      {load.data === undefined ? !load.error && <Skeleton shape={shape} /> : children(load.data)}
    </>
  )
}
