import type { ReactElement } from 'react'
import type { IconName } from './icons.ts'
import { UiIcon } from './UiIcon.tsx'

/** An icon of the named set, or an element for one that it lacks. */
export type IconChoice = IconName | ReactElement

export const drawIcon = (icon: IconChoice): ReactElement =>
  typeof icon === 'string' ? <UiIcon name={icon} /> : icon
