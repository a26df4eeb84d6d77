import {
  Building,
  Building2,
  CircleHelp,
  CircleUserRound,
  Clock,
  ClipboardList,
  Compass,
  Contact,
  DollarSign,
  FileText,
  Folder,
  Laptop,
  LayoutGrid,
  Mail,
  Menu,
  MessageCircle,
  Mic,
  Palette,
  Pencil,
  Search,
  Settings,
  ShoppingCart,
  Split,
  SquareCheck,
  SquarePlay,
  User,
  Users,
  Zap,
  type LucideIcon,
} from 'lucide-react'
import type { ReactElement } from 'react'

/**
 * Icons of the checklist's groups and steps. The keys are the icon names that the service sends.
 */
export const CHECKLIST_ICONS: ReadonlyMap<string, ReactElement> = new Map(
  Object.entries({
    chat: <MessageCircle />,
    help: <CircleHelp />,
    persona: <CircleUserRound />,
    industry: <Building2 />,
    theme: <Palette />,
    company: <Building />,
    profile: <User />,
    project: <FileText />,
    folder: <Folder />,
    move: <Split />,
    integrations: <Zap />,
    users: <Users />,
    explore: <Compass />,
    email: <Mail />,
    video: <SquarePlay />,
  }),
)

/**
 * Icons of the places in the app that a step's description mentions. The keys are the places' names
 * in lowercase.
 */
export const TOOL_NAME_ICONS: ReadonlyMap<string, LucideIcon> = new Map([
  ['right sidebar icon', Menu],
  ['left sidebar', MessageCircle],
  ['edit profile', User],
  ['my files', Folder],
  ['meeting notes', Mic],
  ['time tracking', Clock],
  ['budgeting', DollarSign],
  ['purchasing', ShoppingCart],
  ['company manager', Building2],
  ['project manager', ClipboardList],
  ['contact manager', Contact],
  ['market intelligence', Search],
  ['campaigns', Pencil],
  ['blog manager', FileText],
  ['user manager', Users],
  ['usage & analytics', LayoutGrid],
  ['dashboard', LayoutGrid],
  ['workflows', Zap],
  ['integrations', Settings],
  ['memory manager', Laptop],
  ['system settings', SquareCheck],
  ['help guide', CircleHelp],
  ['video tutorials', SquarePlay],
])
