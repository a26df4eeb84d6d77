import type { SearchPage } from './requests.ts'

/**
 * Creates a fake request function, `ask`, whose requests stay pending until the test calls
 * `answer`.
 */
export function createPendingRequest<Answer>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    ask: () => new Promise<Answer>((resolve) => waiting.push(resolve)),
    answer: (index: number, answer: Answer) => waiting[index]?.(answer),
  }
}

export const rejectRequest = () => Promise.reject(new Error('Unexpected request.'))

export const api = {
  searchPlaces: rejectRequest as () => Promise<SearchPage>,
  searchDirectory: rejectRequest as () => Promise<SearchPage>,
  saveResults: rejectRequest as () => Promise<{ job_id: number }>,
  loadList: rejectRequest,
  loadCompanies: async () => [{ id: 1, name: 'Own', industry: 'Roofing' }],
  loadOwnCompany: async () => 1 as number | null,
}
