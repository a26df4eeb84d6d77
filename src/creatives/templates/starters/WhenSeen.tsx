import { useRef, type CSSProperties, type ReactNode } from 'react'
import { useSeen } from '../../../kit/ui/index.ts'

/** Draws a picture when it is about to be seen. */
export function WhenSeen({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  const seen = useSeen(box, '200px')
  return (
    <div ref={box} className="qv-starter-art">
      {seen && children}
    </div>
  )
}

/** Cards have the shape of what they show, within reason. */
export const shapeOf = ({ width, height }: { width: number; height: number }, widest = 2) =>
  ({ '--qv-shape': Math.max(0.8, Math.min(widest, width / height)) }) as CSSProperties
