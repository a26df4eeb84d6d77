/*
 * Renders the footer of a module: its buttons, extra controls passed as children, and an optional
 * external link. Each button's target is first resolved to a click handler, and the rest of the
 * code works with the resolved list.
 */
import type { ReactNode } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Button, NewTabLink } from '../../../kit/ui/index.ts'
import { useLinkActionFinder } from './linkTargets.ts'
import type { CardData } from './moduleData.ts'

interface CardButtonsProps extends Pick<CardData, 'buttons' | 'link'> {
  /** Controls after the main button. */
  children?: ReactNode
}

type ButtonTone = 'secondary' | 'quiet'

/** Buttons below a module's content. Buttons whose target can't be opened are hidden. */
export function ModuleCardButtons({ buttons = [], link, children }: CardButtonsProps) {
  const findAction = useLinkActionFinder()
  // `flatMap` filters and converts in one step: a target without a handler yields an empty array
  // and disappears.
  const availableButtons = buttons.flatMap(({ label, target, quiet }) => {
    const onOpen = findAction(target)
    const tone: ButtonTone = quiet ? 'quiet' : 'secondary'
    return onOpen ? [{ label, tone, onOpen }] : []
  })
  // Checked after resolving, so a module whose buttons are all hidden doesn't leave an empty
  // footer.
  if (availableButtons.length === 0 && !link && !children) return null
  // Called once per tone, so that the children come between the secondary and the quiet buttons.
  // Labels serve as keys and must differ within a tone.
  const renderButtons = (tone: ButtonTone) =>
    availableButtons
      .filter((button) => button.tone === tone)
      .map(({ label, onOpen }) => (
        <Button key={label} size="small" tone={tone} onClick={onOpen}>
          {label}
        </Button>
      ))
  return (
    <footer className="qv-module-buttons">
      {renderButtons('secondary')}
      {children}
      {renderButtons('quiet')}
      {link && (
        <NewTabLink href={link.href}>
          {link.label} <UiIcon name="external" />
        </NewTabLink>
      )}
    </footer>
  )
}
