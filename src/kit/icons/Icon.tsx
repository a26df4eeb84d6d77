import type { ReactElement } from 'react'
import type { IconName } from './icons.ts'
import { UiIcon } from './UiIcon.tsx'

/**
 * A name from `icons.ts`, or an element of `lucide-react` if there is no such name: `<Wrench />`.
 */
export type IconChoice = IconName | ReactElement

export const renderIcon = (icon: IconChoice): ReactElement =>
  typeof icon === 'string' ? <UiIcon name={icon} /> : icon
