import { createStore } from 'zustand/vanilla'
import { isSame } from '../../kit/data/isSame.ts'
import { announce, listen } from '../../lib/events.ts'
import { createClient, RequestError } from '../../lib/http.ts'
import { createCoordinator, type Coordinator } from './coordinator.ts'
import type { Preferences, Sections } from './records.ts'
import { sectionsOfResources } from './sections.ts'

export interface DashboardState {
  /** As the service sent them: read them with `useSection`. Null while there are none to show. */
  sections: Partial<Sections> | null
  isLoading: boolean
  error: string | null
  /** When the service was last asked: what words say of times counts from here. */
  now: number
  isOnScreen: boolean
}

export type Dashboard = ReturnType<typeof createDashboard>

const request = createClient({ fallback: 'The dashboard could not be read.' })

/** What the start page tells of the company's day, kept current from the start of the app. */
export function createDashboard() {
  const store = createStore<DashboardState>(() => ({
    sections: null,
    isLoading: true,
    error: null,
    now: Date.now(),
    isOnScreen: false,
  }))
  const { getState, setState, subscribe } = store
  let coordinator: Coordinator | null = null
  /** Reads that were asked for before a save don't know of it. */
  let saves = 0

  function apply(answer: Partial<Sections>, isFull: boolean) {
    const known = getState().sections
    const news = Object.entries(answer).map(([name, section]) => {
      const shown = known?.[name as keyof Sections]
      // What says the same stays the same, so that only news is drawn.
      return [name, isSame(shown, section) ? shown : section]
    })
    const kept = isFull ? known?.preferences && { preferences: known.preferences } : known
    setState({
      sections: { ...kept, ...Object.fromEntries(news) } as Partial<Sections>,
      error: null,
      isLoading: false,
    })
    announce('quorvin:dashboard-sections-updated', { sections: Object.keys(answer) })
  }

  function begin() {
    coordinator?.stop()
    coordinator = createCoordinator({
      async request<Answer>(path: string, signal: AbortSignal) {
        const before = saves
        const answer = await request<Answer & { preferences?: unknown }>(path, {
          signal,
          cache: 'no-store',
        })
        if (saves !== before) delete answer.preferences
        return answer
      },
      apply,
      clear: () => setState({ sections: null, isLoading: true }),
      failed: (error) => setState({ error: reasonOf(error), isLoading: false }),
      checked() {
        setState({ now: Date.now() })
        announce('quorvin:dashboard-checked')
      },
    })
    coordinator.setOnScreen(getState().isOnScreen)
    void coordinator.refresh()
  }

  /** A new session may be let in where the last one was refused. */
  const beginAgain = () => {
    if (coordinator?.isOver()) begin()
  }

  return {
    getState,
    subscribe,
    start() {
      begin()
      const hint = (names?: string[]) => coordinator?.hint(names)
      const stops = [
        listen('quorvin:resource-changed', ({ targets }) =>
          hint(sectionsOfResources(Array.isArray(targets) ? targets : [])),
        ),
        listen('quorvin:email-preferences-updated', () => hint()),
        listen('quorvin:email-triage-updated', () => hint(['email'])),
        listen('quorvin:web-research-updated', () => hint(['background_research'])),
        // Which page is shown depends on it, so this waits for no screen.
        listen('quorvin:dashboard-preferences-updated', () => {
          void coordinator?.idle().then(() => coordinator?.refresh())
        }),
        listen('quorvin:mobile-resumed', beginAgain),
        () => coordinator?.stop(),
      ]
      return () => stops.forEach((stop) => stop())
    },
    /** The start page was opened anew. */
    enter: beginAgain,
    show(isOnScreen: boolean) {
      setState({ isOnScreen })
      coordinator?.setOnScreen(isOnScreen)
    },
    /** Asks for these sections, or for all of them, now. Failures are told in `error`. */
    refresh: async (names?: readonly string[]): Promise<void> => coordinator?.refresh(names),
    /** Shows what was just saved, before anything is read anew. */
    takePreferences(preferences: Preferences) {
      saves++
      setState(({ sections }) => ({ sections: sections && { ...sections, preferences } }))
    },
    /** Replaces one section by what its own service says. */
    takeSection<Name extends keyof Sections>(name: Name, section: Sections[Name]) {
      // A late answer doesn't bring back what was cleared.
      setState(({ sections }) => ({ sections: sections && { ...sections, [name]: section } }))
    },
  }
}

const REASONS: Readonly<Record<number, string>> = {
  401: 'Your session has expired. Sign in again to load the dashboard.',
  403: 'Dashboard access is unavailable. Check your account access before reloading.',
}

function reasonOf(error: unknown): string {
  const status = error instanceof RequestError ? error.status : 0
  return (
    REASONS[status === 419 ? 401 : status] ??
    'Dashboard refresh is temporarily unavailable. Quorvin will retry automatically.'
  )
}
