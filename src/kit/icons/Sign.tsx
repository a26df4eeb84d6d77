import {
  ArrowLeft,
  ArrowRight,
  Check,
  CornerDownRight,
  Ellipsis,
  X,
  type LucideIcon,
} from 'lucide-react'

const ICONS: Readonly<Record<string, LucideIcon>> = {
  '←': ArrowLeft,
  '→': ArrowRight,
  '✓': Check,
  '✗': X,
  '↳': CornerDownRight,
  '⋯': Ellipsis,
}

/** Drawn, since many fonts lack such signs; the text keeps it. */
export function Sign({ sign }: { sign: string }) {
  const Icon = ICONS[sign]
  if (!Icon) return sign
  return (
    <>
      <Icon aria-hidden />
      <span className="qv-hidden-text">{sign}</span>
    </>
  )
}
