/*
 * Builds the home screen's sections from the records that other features keep in the same world.
 * companySections returns an object of functions keyed by section name; nothing is gathered until
 * one of them is called, so each call reflects the records at that moment. The small helpers at
 * its top hold filters that the sections share, and the functions at the end of the module shape
 * files, leads and hours. The sections copy and filter what they read and write nothing back to
 * the features.
 */
import { subtotalOf } from '../../../src/panels/companies/documents/blocks/pricing.ts'
import { periodOf } from '../../../src/lib/period.ts'
import { typeLabel } from '../../../src/panels/companies/documents/vocabulary.ts'
import { PEOPLE } from '../../company/company.ts'
import { dateFromNow, daysFromNow } from '../../company/dates.ts'
import companyDocuments from '../companies/documents.ts'
import commerce from '../commerce/stores.ts'
import contacts from '../contacts/contacts.ts'
import conversations from '../chat/conversations.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import expenses, { isSpent, sumOf, totalsBy } from '../expenses/expenses.ts'
import files, { type StoredFile } from '../files/files.ts'
import finance from '../finance/attention.ts'
import integrations from '../integrations/integrations.ts'
import leadTracker, { type Lead } from '../lead-tracker/leads.ts'
import plans from '../plans/plans.ts'
import projects from '../projects/projects.ts'
import routines, { type RoutineRun } from '../routines/routines.ts'
import serviceRequests from '../service-requests/requests.ts'
import session from '../app/session.ts'
import supplies from '../shopping/supplies.ts'
import time, { type TimeEntry } from '../time-tracking/time.ts'
import webResearch from '../chat/webResearch.ts'
import type { World } from '../../world/world.ts'
import type { DashboardPreferences } from './preferences.ts'

/** What the company's own records say, until a feature gives its section itself. */
export function companySections(world: World, preferences: DashboardPreferences) {
  // A function rather than a constant, so that a change of role in the session shows in the next
  // read of a section.
  const team = () => world.use(session).role !== 'client'
  // Taken once, when the sections are built. The dashboard compares a section's JSON with the last
  // one, so a time taken on each read would count as an update every time.
  const observedAt = new Date().toISOString()
  const today = () => dateFromNow(0)
  preferences.pinAtFirst(() =>
    world
      .use(routines)
      .listed()
      .filter(({ trigger_type, status }) => trigger_type === 'manual' && status !== 'draft')
      .map(({ id }) => id),
  )

  // Tasks have no separate open state here: one is open as long as completed_at is empty.
  const openTasks = () =>
    world
      .use(dailyTasks)
      .all()
      .filter(({ completed_at }) => !completed_at)
  // Spam is left out even when nobody has read it, so it doesn't raise the unread count.
  const unread = () =>
    world
      .use(serviceRequests)
      .all()
      .filter(({ read_at, is_spam }) => !read_at && !is_spam)
  // Works by exclusion: a request with a status that is not in this list counts as open. A new
  // closing status must therefore be added here, or its requests stay in the quotes and the open
  // count.
  const openRequests = () =>
    world
      .use(serviceRequests)
      .all()
      .filter(({ status }) => !['resolved', 'completed', 'cancelled', 'no_show'].includes(status))
  // Sorts before fileOf reduces the records. The comparison puts b first, which gives descending
  // order, and relies on created_at being text that sorts by time. toSorted returns a new array,
  // so the order of the stored files stays as it was.
  const newestFiles = () =>
    world
      .use(files)
      .all()
      .filter(({ archived, status }) => !archived && status === 'stored')
      .toSorted((a, b) => b.created_at.localeCompare(a.created_at))
      .map(fileOf)

  return {
    background_research: () => world.use(webResearch).underWay(),

    tasks: () =>
      openTasks().map(({ id, title, priority, due_date }) => ({
        id,
        title,
        priority,
        due_date: due_date ?? '',
      })),
    // Overdue tasks are a subset of open_due, so subtracting them leaves the tasks for today,
    // including those without a due date. With one overdue task, two due today, one undated and
    // three due later, open_due is 4, overdue is 1 and due_today is 3.
    task_summary() {
      const overdue = openTasks().filter(({ due_date }) => due_date && due_date < today()).length
      const open_due = openTasks().filter(({ due_date }) => !due_date || due_date <= today()).length
      return { open_due, due_today: open_due - overdue, overdue }
    },

    // newestFiles has already sorted the list, so the slice keeps the six latest.
    files: () => newestFiles().slice(0, 6),
    // The origins tested here are the ones that fileOf assigns, not the stored ones. A file with a
    // review has the origin 'reviewed' and so appears among the outputs, even if it was uploaded.
    recent_activity() {
      const all = newestFiles()
      return {
        threads: world
          .use(conversations)
          .threads.all()
          .slice(0, 5)
          .map(({ id, title, updated_at }) => ({ id, title, updated_at })),
        uploads: all.filter(({ origin }) => origin === 'uploads').slice(0, 3),
        outputs: all.filter(({ origin }) => origin !== 'uploads').slice(0, 3),
      }
    },
    // Reads all files instead of newestFiles, so archived ones with a review appear too. The empty
    // array makes flatMap drop files without a review, and name and reviewed_at come after the
    // spread so that they win over fields of the same name in the review.
    document_intelligence: () => ({
      reviews: world
        .use(files)
        .all()
        .flatMap(({ review, title, content, created_at }) =>
          review ? [{ ...review, name: title ?? content.name, reviewed_at: created_at }] : [],
        ),
      actions: { full_review: team(), compare: team() },
    }),

    // The update time is derived from the place in the filtered list, not from the plan: the first
    // gets two days ago, the second five and the third eight, each at 16:00.
    plans: () =>
      world
        .use(plans)
        .all()
        .filter(({ status }) => status === 'active' || status === 'draft')
        .map(({ id, name, plan_type, status, start_date }, place) => ({
          id,
          name,
          plan_type,
          status,
          latest_change_label: start_date ? 'Started' : 'Edited',
          updated_at: daysFromNow(-2 - 3 * place, '16:00'),
        })),

    // Deleted routines are handled in two ways: a pinned id that finds no routine is dropped,
    // while a run without its routine stays under the name 'Routine'. Runs still queued or running
    // are removed before the slice, so they never take one of the five places.
    routines() {
      const { routines: all, runs, listed } = world.use(routines)
      const pinned = preferences.get().pinned_routine_ids
      const nameOf = (run: RoutineRun) => all.find(run.routine_id)?.name ?? 'Routine'
      return {
        eligible: team(),
        available: listed()
          .filter(({ status, trigger_type }) => status === 'active' && trigger_type === 'manual')
          .map(({ id, name, status }) => ({ id, name, status })),
        pinned: pinned.flatMap((id) => all.find(id) ?? []),
        findings: runs
          .all()
          .filter(({ status }) => status !== 'running' && status !== 'queued')
          .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
          .slice(0, 5)
          .map((run) => ({
            id: run.id,
            routine_id: run.routine_id,
            routine_name: nameOf(run),
            is_today: run.started_at >= daysFromNow(0, '00:00'),
            summary: run.output,
            run_status: run.status,
            error_message: run.error_message,
          })),
      }
    },

    // The total covers contacts of every type, so it can exceed leads and clients together. The
    // status can be a fixed 'connected' because the filter has already removed the other services.
    contacts_crm() {
      const all = world.use(contacts).all()
      const { service, isConnected } = world.use(integrations)
      const typed = (type: string) => all.filter((contact) => contact.type === type).length
      return {
        stats: { total: all.length, lead: typed('lead'), client: typed('client') },
        crm_connections: ['jobnimbus', 'hubspot'].filter(isConnected).map((key) => ({
          key,
          name: service(key).name,
          status: 'connected',
          scope: service(key).scope,
        })),
        can_search_staff: team(),
      }
    },
    // The quotes are open requests of the type 'quote', and their count comes from the same list.
    // contact_leads counts open leads in the lead tracker, while contact_clients counts contacts.
    // A document's total is worked out from its blocks on each read, with an empty list standing
    // in when it has none.
    sales() {
      const quotes = openRequests().filter(({ request_type }) => request_type === 'quote')
      return {
        quote_requests: quotes.length,
        contact_leads: openLeads(world.use(leadTracker).leads.all()).length,
        contact_clients: world
          .use(contacts)
          .all()
          .filter(({ type }) => type === 'client').length,
        quotes: quotes.map(({ id, client_name, subject, status, priority }) => ({
          id,
          client_name,
          subject,
          status,
          priority,
          amount: null,
        })),
        documents: world
          .use(companyDocuments)
          .documents.all()
          .filter(({ status }) => status === 'sent')
          .map((document) => ({
            id: document.id,
            name: document.name,
            type: typeLabel(document.doc_type),
            status: document.status,
            total_amount: subtotalOf(document.blocks ?? []),
            company_id: document.company_id,
          })),
        actions: { service_requests: true, create_estimate: true },
      }
    },
    // The first seven characters of a year-month-day date are its year and month.
    sales_performance: () => ({
      eligible: team(),
      current_month: today().slice(0, 7),
      observed_at: observedAt,
    }),
    // Covers only open leads assigned to the current user, also when that user belongs to the
    // team. A lead needs attention if its follow-up falls before the end of today, which includes
    // missed ones; without a follow-up time it doesn't count.
    lead_tracker() {
      const me = world.use(session).user.id
      const open = openLeads(world.use(leadTracker).leads.all()).filter(
        ({ assigned_user_id }) => assigned_user_id === me,
      )
      return {
        team: team(),
        open: open.length,
        needs_attention: open.filter(
          ({ follow_up_at }) => follow_up_at && follow_up_at <= daysFromNow(0, '23:59'),
        ).length,
        recent: open
          .toSorted((a, b) => b.updated_at.localeCompare(a.updated_at))
          .slice(0, 5)
          .map((lead) => ({
            ...lead,
            assigned_to_name: PEOPLE.find(({ id }) => id === lead.assigned_user_id)?.name ?? null,
          })),
      }
    },

    executive_operations() {
      const all = world.use(projects).all()
      const active = all.filter(({ status }) => status === 'active')
      // due_soon has no lower limit, so active projects that are already late count too. The
      // strict comparison for hours leaves out the day exactly seven days ago: today and the six
      // days before it make seven dates.
      return {
        projects: {
          active: active.length,
          due_soon: active.filter(({ due_date }) => due_date && due_date <= dateFromNow(14)).length,
          on_hold: all.filter(({ status }) => status === 'on_hold').length,
        },
        service_requests: { open: openRequests().length, unread: unread().length },
        meetings: {
          total: 4,
          latest: {
            title: 'Monday crew meeting',
            status: 'transcribed',
            meeting_date: `${dateFromNow(-2)} 07:30:00`,
          },
        },
        time: {
          hours_7_days: hoursOf(
            world
              .use(time)
              .all()
              .filter(({ work_date }) => work_date > dateFromNow(-7)),
          ),
        },
        client_companies: new Set(all.map(({ company_name }) => company_name)).size,
        actions: {
          projects: true,
          client_companies: true,
          service_requests: true,
          meeting_notes: true,
          time_tracking: true,
          workflows: true,
        },
      }
    },
    // Each finance item that is not open counts as failed_or_uncertain: of five items with two
    // open, that gives 3.
    finance() {
      const items = world.use(finance).all()
      const open = items.filter(({ item_state }) => item_state === 'open')
      const month = world.use(expenses).own(periodOf('month'))
      // isSpent divides the month in two: entries that pass it are expenses and the rest are
      // income, so each entry lands in exactly one sum.
      const spent = month.filter(isSpent)
      return {
        expenses: {
          month_expenses: sumOf(spent),
          month_income: sumOf(month.filter((entry) => !isSpent(entry))),
          needs_review: month.filter(({ needs_review }) => needs_review === 1).length,
          top_categories: totalsBy(spent)
            .slice(0, 3)
            .map(([name, total]) => ({ name, total })),
        },
        finance_attention: {
          open: open.length,
          failed_or_uncertain: items.length - open.length,
          latest_title: open[0]?.title ?? '',
        },
        actions: { expense_tracker: true, finance_desk: true },
      }
    },
    commerce() {
      // An approved supply still counts as pending here; other statuses, apart from 'needed', drop
      // out of all three purchasing figures.
      const waiting = world
        .use(supplies)
        .all()
        .filter(({ status }) => status === 'needed' || status === 'approved')
      // A missing estimate adds nothing to the total but the item still counts as pending: costs
      // of 120, none and 30 give 3 pending and a total of 150.
      return {
        purchasing: {
          pending: waiting.length,
          urgent: waiting.filter(({ priority }) => priority === 'urgent').length,
          estimated_total: waiting.reduce((sum, item) => sum + (item.estimated_cost ?? 0), 0),
        },
        connected_vendors: [...world.use(commerce).values()]
          .filter(({ connected }) => connected)
          .map(({ vendor, display_name, last_error, synced_at }) => ({
            vendor_key: vendor,
            name: display_name,
            needs_attention: last_error !== null,
            last_synced_at: synced_at,
          })),
        actions: { commerce_desk: true, purchasing: true },
      }
    },
  }
}

/**
 * Number() is needed because adding hours held as text would join them instead. Rounding to a
 * tenth happens once, after the sum: 7.25 and 3.5 make 10.75, which becomes 10.8. No entries give
 * 0.
 */
const hoursOf = (entries: TimeEntry[]) =>
  Math.round(entries.reduce((sum, { hours }) => sum + Number(hours), 0) * 10) / 10

/**
 * A review outranks the stored origin. Without one, 'outputs' becomes 'output' and everything else
 * becomes 'uploads'. recent_activity depends on these exact words.
 */
const fileOf = ({ id, title, content, origin, review, created_at }: StoredFile) => ({
  id,
  name: title ?? content.name,
  origin: review ? 'reviewed' : origin === 'outputs' ? 'output' : 'uploads',
  created_at,
  preview_url: `/api/files/${id}/preview`,
})

/**
 * Archiving and deleting are separate from the stage, so a lead must pass all four tests to count
 * as open.
 */
const openLeads = (leads: Lead[]) =>
  leads.filter(
    ({ stage, archived_at, deleted_at }) =>
      stage !== 'won' && stage !== 'lost' && !archived_at && !deleted_at,
  )
