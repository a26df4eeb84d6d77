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
  searchDirectory: rejectUnexpectedRequest as () => Promise<SearchPage>,
  saveResults: rejectUnexpectedRequest as () => Promise<{ job_id: number }>,
  loadList: rejectUnexpectedRequest,
  loadCompanies: async () => [{ id: 1, name: 'Own', industry: 'Roofing' }],
  loadOwnCompany: async () => 1 as number | null,
}
