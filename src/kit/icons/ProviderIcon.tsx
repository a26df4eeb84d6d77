import {
  BriefcaseBusiness,
  Cloud,
  Folder,
  GitBranch,
  HardHat,
  Link,
  ListTodo,
  Megaphone,
  MessageCircle,
  SquareCheckBig,
  SquareKanban,
  Stethoscope,
  Users,
  Video,
  type LucideIcon,
} from 'lucide-react'

/** Icons for types of services, instead of logos. Services of the same type have the same icon. */
export const PROVIDERS = {
  google_drive: Folder,
  dropbox: Folder,
  onedrive: Cloud,
  jobnimbus: Cloud,
  slack: MessageCircle,
  teams: MessageCircle,
  clio: BriefcaseBusiness,
  jobber: BriefcaseBusiness,
  hubspot: Users,
  zoho: Users,
  zoho_people: Users,
  confluence: Users,
  asana: ListTodo,
  trello: SquareKanban,
  jira: SquareCheckBig,
  monday: SquareCheckBig,
  github: GitBranch,
  procore: HardHat,
  opendental: Stethoscope,
  meet: Video,
  zoom: Video,
  google: Megaphone,
  meta: Megaphone,
  linkedin: Megaphone,
  yelp: Megaphone,
} satisfies Record<string, LucideIcon>

/** The icon of an external service, by the key that our service uses for it. */
export function ProviderIcon({ provider }: { provider: string }) {
  const Icon = Object.hasOwn(PROVIDERS, provider)
    ? PROVIDERS[provider as keyof typeof PROVIDERS]
    : Link
  return <Icon size={20} strokeWidth={1.8} className="qv-ui-icon" aria-hidden />
}
