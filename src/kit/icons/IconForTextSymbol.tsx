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

/**
 * Renders an icon instead of a character that many fonts don't contain, such as "↳". Screen readers
 * still announce the character.
 */
export function IconForTextSymbol({ sign }: { sign: string }) {
  const Icon = ICONS[sign]
  if (!Icon) return sign
  return (
    <>
      <Icon aria-hidden />
      <span className="qv-hidden-text">{sign}</span>
    </>
  )
}
