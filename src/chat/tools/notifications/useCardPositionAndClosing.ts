import { useEffectEvent, useLayoutEffect, useRef, type RefObject } from 'react'
import { getPageLayerStack } from '../../../kit/ui/index.ts'

/**
 * Positions the card right below the header, and moves the focus into it. Closes it with Escape or a
 * click outside, and returns the focus to the bell.
 */
export function useCardPositionAndClosing(
  isOpen: boolean,
  bell: RefObject<HTMLButtonElement | null>,
  onClose: () => void,
) {
  const cardRef = useRef<HTMLDivElement>(null)
  const close = useEffectEvent(onClose)
  useLayoutEffect(() => {
    const element = cardRef.current
    const bellButton = bell.current
    if (!isOpen || !element) return undefined
    const positionCardBelowHeader = () => {
      const header = document.getElementById('qv-app-header')
      const bottom = header?.getBoundingClientRect().bottom ?? 56
      element.style.setProperty('--qv-bell-top', `${bottom + 4}px`)
    }
    positionCardBelowHeader()
    window.addEventListener('resize', positionCardBelowHeader)
    element.focus({ preventScroll: true })
    const removeLayer = getPageLayerStack().add({
      element,
      anchor: bellButton,
      onClickOutside: () => close(),
      dimsPage: true,
      onEscape() {
        close()
        bellButton?.focus()
      },
    })
    return () => {
      removeLayer()
      window.removeEventListener('resize', positionCardBelowHeader)
      if (element.contains(document.activeElement)) bellButton?.focus()
    }
  }, [isOpen, bell])
  return cardRef
}
