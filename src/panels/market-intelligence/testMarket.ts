import type { SearchPage } from './requests.ts'

/** A request that stays pending until the test responds. */
export function held<Answer>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    ask: () => new Promise<Answer>((resolve) => waiting.push(resolve)),
    answer: (index: number, answer: Answer) => waiting[index]?.(answer),
  }
}

export const none = () => Promise.reject(new Error('Nobody has asked for this.'))

export const api = {
  searchPlaces: none as () => Promise<SearchPage>,
  searchDirectory: none as () => Promise<SearchPage>,
  saveResults: none as () => Promise<{ job_id: number }>,
  loadList: none,
  loadCompanies: async () => [{ id: 1, name: 'Own', industry: 'Roofing' }],
  loadOwnCompany: async () => 1 as number | null,
}
