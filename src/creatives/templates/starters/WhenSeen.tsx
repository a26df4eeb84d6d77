import { useRef, type CSSProperties, type ReactNode } from 'react'
import { useSeen } from '../../../kit/ui/index.ts'

/** Renders its content when it is about to scroll into view. */
export function WhenSeen({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  const seen = useSeen(box, '200px')
  return (
    <div ref={box} className="qv-starter-art">
      {seen && children}
    </div>
  )
}

/** Gives a card the aspect ratio of its content, within limits. */
export const shapeOf = ({ width, height }: { width: number; height: number }, widest = 2) =>
  ({ '--qv-shape': Math.max(0.8, Math.min(widest, width / height)) }) as CSSProperties
