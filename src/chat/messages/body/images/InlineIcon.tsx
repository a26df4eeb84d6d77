import {
  Bell,
  Calendar,
  CircleCheck,
  Clock,
  Forward,
  Inbox,
  Mail,
  TriangleAlert,
  type LucideIcon,
} from 'lucide-react'
import './inline-icon.css'

const ICONS: Readonly<Record<string, LucideIcon>> = {
  inbox: Inbox,
  mail: Mail,
  alert: TriangleAlert,
  check: CircleCheck,
  calendar: Calendar,
  clock: Clock,
  bell: Bell,
  forward: Forward,
}

/** Colors of dots that stand for priorities. They are the same in every theme. */
const DOT_COLORS: Readonly<Record<string, string>> = {
  'dot-red': '#e74c3c',
  'dot-yellow': '#f0ad4e',
  'dot-gray': '#aaaaaa',
}

/** An icon within text. Renders nothing for an unknown name. */
export function InlineIcon({ name }: { name: string }) {
  const hiddenProps = { 'aria-hidden': true, focusable: false } as const
  const color = Object.hasOwn(DOT_COLORS, name) ? DOT_COLORS[name] : undefined
  if (color)
    return (
      <svg {...hiddenProps} className="qv-inline-dot" width={14} height={14} viewBox="0 0 14 14">
        <circle cx={7} cy={7} r={6} fill={color} />
      </svg>
    )
  const Icon = Object.hasOwn(ICONS, name) ? ICONS[name] : undefined
  return Icon ? <Icon {...hiddenProps} className="qv-inline-icon" size={20} /> : null
}
