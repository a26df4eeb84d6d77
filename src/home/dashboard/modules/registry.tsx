import {
  Bell,
  BookText,
  Calendar,
  ChartColumn,
  ChartColumnIncreasing,
  CircleCheck,
  CircleDollarSign,
  ClipboardList,
  ClockArrowDown,
  Columns3,
  FileSearch,
  FileText,
  Folder,
  Funnel,
  Globe,
  History,
  Mail,
  Megaphone,
  Newspaper,
  RefreshCw,
  Search,
  ShoppingCart,
  Target,
  UserRoundPlus,
  Zap,
  type LucideIcon,
} from 'lucide-react'
import { ProviderIcon } from '../../../kit/icons/index.ts'
import { CalendarCard, CalendarRow } from '../calendar/Calendar.tsx'
import { EmailCard, EmailRow } from '../email/Email.tsx'
import { LeadsCard, LeadsRow } from '../leads/Leads.tsx'
import { SalesPerformanceCard, SalesPerformanceRow } from '../sales/SalesPerformance.tsx'
import { WidgetCard, WidgetRow } from '../widgets/Widget.tsx'
import { ContactsCard, MarketCard } from './Searches.tsx'
import { FilesCard } from './FilesCard.tsx'
import { FinanceCard } from './FinanceCard.tsx'
import { cardOf, rowOf, type Module } from './frames.tsx'
import { GoalsCard, GoalsRow } from './Goals.tsx'
import { QuickActionsCard, QuickActionsRow } from './QuickActions.tsx'
import { RoutinesCard } from './RoutinesCard.tsx'
import { RequestsCard, RequestsRow } from './ServiceRequests.tsx'
import * as business from './selectors/business.ts'
import * as documents from './selectors/documents.ts'
import * as groups from './selectors/groups.ts'
import * as personal from './selectors/personal.ts'

const module = (
  title: string,
  Icon: LucideIcon,
  Row: Module['Row'],
  Card: Module['Card'],
): Module => ({
  title,
  icon: <Icon size={20} strokeWidth={1.8} aria-hidden="true" />,
  Row,
  Card,
})

/** Work tools that load and refresh their records themselves. */
const tool = (name: string, title: string): Module => ({
  title,
  icon: <ProviderIcon provider={name} />,
  Row: WidgetRow,
  Card: WidgetCard,
  refreshesItself: true,
})

const BLOG = module('Quorvin Blog', BookText, rowOf(documents.blogRow), cardOf(documents.blogCard))

/** All modules, by the keys that the service uses. */
const MODULES: Readonly<Record<string, Module>> = {
  email: module('Email & Priority', Mail, EmailRow, EmailCard),
  calendar: module('Calendar', Calendar, CalendarRow, CalendarCard),
  daily_tasks: module(
    "Today's Focus",
    CircleCheck,
    rowOf(personal.focusRow),
    cardOf(personal.focusCard),
  ),
  reminders: module(
    'Reminders',
    Bell,
    rowOf(personal.remindersRow),
    cardOf(personal.remindersCard),
  ),
  quick_actions: {
    ...module('Quick Actions', Zap, QuickActionsRow, QuickActionsCard),
    refreshesItself: true,
  },
  recent_activity: module(
    'Recent Activity',
    History,
    rowOf(personal.activityRow),
    cardOf(personal.activityCard),
  ),
  files: module('Files & Documents', Folder, rowOf(personal.filesRow), FilesCard),
  news: module('News', Newspaper, rowOf(personal.newsRow), cardOf(personal.newsCard)),
  goals: module('Goals', Target, GoalsRow, GoalsCard),
  plans: module('Recent Plans', FileText, rowOf(personal.plansRow), cardOf(personal.plansCard)),
  routines: module('Routines', RefreshCw, rowOf(business.routinesRow), RoutinesCard),
  service_requests: module('Service Requests', ClipboardList, RequestsRow, RequestsCard),
  contacts_crm: module('Contacts & CRM', UserRoundPlus, rowOf(business.contactsRow), ContactsCard),
  sales: module(
    'Sales Pipeline',
    ChartColumnIncreasing,
    rowOf(business.salesRow),
    cardOf(business.salesCard),
  ),
  sales_performance: module(
    'Sales Performance',
    ChartColumn,
    SalesPerformanceRow,
    SalesPerformanceCard,
  ),
  lead_tracker: module('Lead Tracker', Funnel, LeadsRow, LeadsCard),
  market_intelligence: module('Market Intelligence', Search, rowOf(business.marketRow), MarketCard),
  executive_operations: module(
    'Executive Operations',
    Columns3,
    rowOf(groups.operationsRow),
    cardOf(groups.operationsCard),
  ),
  marketing: module(
    'Marketing & Audience',
    Megaphone,
    rowOf(groups.marketingRow),
    cardOf(groups.marketingCard),
  ),
  finance: module('Finance & Expenses', CircleDollarSign, rowOf(groups.financeRow), FinanceCard),
  commerce: module(
    'Commerce & Purchasing',
    ShoppingCart,
    rowOf(groups.commerceRow),
    cardOf(groups.commerceCard),
  ),
  document_intelligence: module(
    'Document Intelligence',
    FileSearch,
    rowOf(documents.reviewsRow),
    cardOf(documents.reviewsCard),
  ),
  recent_updates: module(
    'Updates & Outputs',
    ClockArrowDown,
    rowOf(documents.updatesRow),
    cardOf(documents.updatesCard),
  ),
  jira: tool('jira', 'Jira'),
  jobnimbus: tool('jobnimbus', 'JobNimbus'),
  slack: tool('slack', 'Slack'),
  github: tool('github', 'GitHub'),
  mailchimp: module(
    'Mailchimp',
    Mail,
    rowOf(documents.mailchimpRow),
    cardOf(documents.mailchimpCard),
  ),
  website_posts: module(
    'Upcoming Website Posts',
    Globe,
    rowOf(documents.postsRow),
    cardOf(documents.postsCard),
  ),
  blog: BLOG,
}

/** Returns the module for a key, or the blog if the key is unknown. */
export function moduleOf(name: string): Module & { name: string } {
  const known = Object.hasOwn(MODULES, name) ? MODULES[name] : undefined
  return known ? { ...known, name } : { ...BLOG, name: 'blog' }
}
