import { UiIcon } from '../../kit/icons/index.ts'
import { MAX_TEXT_LENGTH } from '../engine/sending/getRejectionReason.ts'
import { useComposer } from './useComposer.ts'

/** Warns when a text gets close to the maximum length of a message, or exceeds it. */
export function MessageLengthWarning() {
  const level = useComposer(({ text: { length } }) =>
    length > MAX_TEXT_LENGTH ? 'error' : length > 0.8 * MAX_TEXT_LENGTH ? 'warning' : null,
  )
  if (!level) return null
  return (
    <output className="qv-composer-length" data-tone={level}>
      {level === 'warning' && <UiIcon name="warning" />}
      {level === 'error'
        ? 'Too long - attach as file instead'
        : 'Very long - consider attaching as file'}
    </output>
  )
}
