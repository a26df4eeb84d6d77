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
import { createCardComponent, createRowComponent, type Module } from './frames.tsx'
import { GoalsCard, GoalsRow } from './Goals.tsx'
import { QuickActionsCard, QuickActionsRow } from './QuickActions.tsx'
import { RoutinesCard } from './RoutinesCard.tsx'
import { RequestsCard, RequestsRow } from './ServiceRequests.tsx'
import * as business from './selectors/business.ts'
import * as documents from './selectors/documents.ts'
import * as groups from './selectors/groups.ts'
import * as personal from './selectors/personal.ts'

const createModule = (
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

/** Creates the module of a work tool such as Jira, which loads and refreshes its records itself. */
const createToolModule = (name: string, title: string): Module => ({
  title,
  icon: <ProviderIcon provider={name} />,
  Row: WidgetRow,
  Card: WidgetCard,
  refreshesItself: true,
})

const BLOG = createModule(
  'Quorvin Blog',
  BookText,
  createRowComponent(documents.selectBlogRow),
  createCardComponent(documents.selectBlogCard),
)

/** All modules that the dashboard can show, by the keys that the service uses. */
const MODULES: Readonly<Record<string, Module>> = {
  email: createModule('Email & Priority', Mail, EmailRow, EmailCard),
  calendar: createModule('Calendar', Calendar, CalendarRow, CalendarCard),
  daily_tasks: createModule(
    "Today's Focus",
    CircleCheck,
    createRowComponent(personal.selectFocusRow),
    createCardComponent(personal.selectFocusCard),
  ),
  reminders: createModule(
    'Reminders',
    Bell,
    createRowComponent(personal.selectRemindersRow),
    createCardComponent(personal.selectRemindersCard),
  ),
  quick_actions: {
    ...createModule('Quick Actions', Zap, QuickActionsRow, QuickActionsCard),
    refreshesItself: true,
  },
  recent_activity: createModule(
    'Recent Activity',
    History,
    createRowComponent(personal.selectActivityRow),
    createCardComponent(personal.selectActivityCard),
  ),
  files: createModule(
    'Files & Documents',
    Folder,
    createRowComponent(personal.selectFilesRow),
    FilesCard,
  ),
  news: createModule(
    'News',
    Newspaper,
    createRowComponent(personal.selectNewsRow),
    createCardComponent(personal.selectNewsCard),
  ),
  goals: createModule('Goals', Target, GoalsRow, GoalsCard),
  plans: createModule(
    'Recent Plans',
    FileText,
    createRowComponent(personal.selectPlansRow),
    createCardComponent(personal.selectPlansCard),
  ),
  routines: createModule(
    'Routines',
    RefreshCw,
    createRowComponent(business.selectRoutinesRow),
    RoutinesCard,
  ),
  service_requests: createModule('Service Requests', ClipboardList, RequestsRow, RequestsCard),
  contacts_crm: createModule(
    'Contacts & CRM',
    UserRoundPlus,
    createRowComponent(business.selectContactsRow),
    ContactsCard,
  ),
  sales: createModule(
    'Sales Pipeline',
    ChartColumnIncreasing,
    createRowComponent(business.selectSalesRow),
    createCardComponent(business.selectSalesCard),
  ),
  sales_performance: createModule(
    'Sales Performance',
    ChartColumn,
    SalesPerformanceRow,
    SalesPerformanceCard,
  ),
  lead_tracker: createModule('Lead Tracker', Funnel, LeadsRow, LeadsCard),
  market_intelligence: createModule(
    'Market Intelligence',
    Search,
    createRowComponent(business.selectMarketRow),
    MarketCard,
  ),
  executive_operations: createModule(
    'Executive Operations',
    Columns3,
    createRowComponent(groups.selectOperationsRow),
    createCardComponent(groups.selectOperationsCard),
  ),
  marketing: createModule(
    'Marketing & Audience',
    Megaphone,
    createRowComponent(groups.selectMarketingRow),
    createCardComponent(groups.selectMarketingCard),
  ),
  finance: createModule(
    'Finance & Expenses',
    CircleDollarSign,
    createRowComponent(groups.selectFinanceRow),
    FinanceCard,
  ),
  commerce: createModule(
    'Commerce & Purchasing',
    ShoppingCart,
    createRowComponent(groups.selectCommerceRow),
    createCardComponent(groups.selectCommerceCard),
  ),
  document_intelligence: createModule(
    'Document Intelligence',
    FileSearch,
    createRowComponent(documents.selectReviewsRow),
    createCardComponent(documents.selectReviewsCard),
  ),
  recent_updates: createModule(
    'Updates & Outputs',
    ClockArrowDown,
    createRowComponent(documents.selectUpdatesRow),
    createCardComponent(documents.selectUpdatesCard),
  ),
  jira: createToolModule('jira', 'Jira'),
  jobnimbus: createToolModule('jobnimbus', 'JobNimbus'),
  slack: createToolModule('slack', 'Slack'),
  github: createToolModule('github', 'GitHub'),
  mailchimp: createModule(
    'Mailchimp',
    Mail,
    createRowComponent(documents.selectMailchimpRow),
    createCardComponent(documents.selectMailchimpCard),
  ),
  website_posts: createModule(
    'Upcoming Website Posts',
    Globe,
    createRowComponent(documents.selectPostsRow),
    createCardComponent(documents.selectPostsCard),
  ),
  blog: BLOG,
}

/** Returns the module for a key, or the blog if the key is unknown. */
export function getModule(name: string): Module & { name: string } {
  const registeredModule = Object.hasOwn(MODULES, name) ? MODULES[name] : undefined
  return registeredModule ? { ...registeredModule, name } : { ...BLOG, name: 'blog' }
}
