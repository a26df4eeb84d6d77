import {
  Bell,
  Brain,
  Briefcase,
  Bug,
  Building2,
  Calendar,
  ChartColumn,
  Check,
  Clock,
  Code,
  Database,
  DollarSign,
  Eye,
  FileText,
  Flag,
  Folder,
  Globe,
  Image,
  Inbox,
  Info,
  Lightbulb,
  Link,
  List,
  Lock,
  Mail,
  Megaphone,
  MessageCircle,
  Mic,
  NotebookPen,
  Pencil,
  Phone,
  Play,
  Plus,
  Reply,
  Search,
  Send,
  Settings,
  Shield,
  ShoppingBag,
  ShoppingCart,
  Sparkles,
  Star,
  Ticket,
  User,
  Video,
  Volume2,
  WandSparkles,
  Zap,
} from 'lucide-react'

const HELP_GUIDE_ICON_GLYPHS = {
  bell: Bell,
  bolt: Zap,
  brain: Brain,
  briefcase: Briefcase,
  bug: Bug,
  building: Building2,
  calendar: Calendar,
  cart: ShoppingCart,
  chat: MessageCircle,
  check: Check,
  clock: Clock,
  code: Code,
  database: Database,
  document: FileText,
  dollar: DollarSign,
  eye: Eye,
  flag: Flag,
  folder: Folder,
  gear: Settings,
  globe: Globe,
  graph: ChartColumn,
  image: Image,
  inbox: Inbox,
  info: Info,
  lightbulb: Lightbulb,
  link: Link,
  list: List,
  lock: Lock,
  mail: Mail,
  megaphone: Megaphone,
  mic: Mic,
  note: NotebookPen,
  pencil: Pencil,
  phone: Phone,
  play: Play,
  plus: Plus,
  reply: Reply,
  search: Search,
  send: Send,
  shield: Shield,
  shopping: ShoppingBag,
  sparkles: Sparkles,
  speaker: Volume2,
  star: Star,
  ticket: Ticket,
  user: User,
  video: Video,
  wand: WandSparkles,
} as const

export type HelpIconName = keyof typeof HELP_GUIDE_ICON_GLYPHS

interface HelpGuideIconProps {
  name: HelpIconName
  size?: 'sm' | 'lg'
  accent?: boolean
}

export function HelpGuideIcon({ name, size = 'sm', accent = false }: HelpGuideIconProps) {
  const Glyph = HELP_GUIDE_ICON_GLYPHS[name]
  return (
    <Glyph
      size={size === 'lg' ? 20 : 16}
      strokeWidth={2}
      color={accent ? 'var(--qv-accent)' : 'currentColor'}
      aria-hidden="true"
    />
  )
}
