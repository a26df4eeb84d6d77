import { useRef, type CSSProperties, type ReactNode } from 'react'
import { useHasBeenVisible } from '../../../kit/ui/index.ts'

/** Renders its children only when they are about to scroll into view. */
export function RenderWhenVisible({ children }: { children: ReactNode }) {
  const container = useRef<HTMLDivElement>(null)
  const isVisible = useHasBeenVisible(container, '200px')
  return (
    <div ref={container} className="qv-starter-art">
      {isVisible && children}
    </div>
  )
}

/** Returns a CSS variable that gives a card the aspect ratio of its content, within limits. */
export const getCardAspectRatioStyle = (
  { width, height }: { width: number; height: number },
  maxRatio = 2,
) => ({ '--qv-shape': Math.max(0.8, Math.min(maxRatio, width / height)) }) as CSSProperties
