import type { SearchPage } from './requests.ts'

/**
 * Creates a fake request function, `ask`, whose requests stay pending until the test calls
 * `answer`.
 */
export function createManuallyAnsweredRequest<Answer>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    ask: () => new Promise<Answer>((resolve) => waiting.push(resolve)),
    answer: (index: number, answer: Answer) => waiting[index]?.(answer),
  }
}

export const rejectUnexpectedRequest = () => Promise.reject(new Error('Unexpected request.'))

export const api = {
  searchPlaces: rejectUnexpectedRequest as () => Promise<SearchPage>,
  searchBusinessDirectory: rejectUnexpectedRequest as () => Promise<SearchPage>,
  saveBusinessSearchResults: rejectUnexpectedRequest as () => Promise<{ job_id: number }>,
  loadBusinessList: rejectUnexpectedRequest,
  loadActiveCompanies: async () => [{ id: 1, name: 'Own', industry: 'Roofing' }],
  loadOwnCompanyId: async () => 1 as number | null,
}
