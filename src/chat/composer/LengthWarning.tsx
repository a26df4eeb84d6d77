import { UiIcon } from '../../kit/icons/index.ts'
import { useComposer } from './useComposer.ts'

/** The chat refuses longer texts. */
const LONGEST = 50_000

export function LengthWarning() {
  const level = useComposer(({ text: { length } }) =>
    length > LONGEST ? 'error' : length > 0.8 * LONGEST ? 'warning' : null,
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
