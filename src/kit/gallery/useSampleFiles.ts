import { createClient } from '../../lib/http.ts'
import { idOf, recordsOf } from '../../lib/read.ts'
import { useLoad } from '../data/index.ts'

const request = createClient({ fallback: 'The files could not be loaded.' })

/** Files that the local service has, for examples that show one. Without a service none can be seen. */
export function useSampleFiles(...names: string[]): readonly number[] | undefined {
  const { data, error } = useLoad(['sample files', names], async () => {
    const { files } = await request('/api/files', { query: { per_page: 100 } })
    return names.map((name) => idOf(recordsOf(files).find((file) => file['name'] === name)?.['id']))
  })
  return data || error ? names.map((_, index) => data?.[index] ?? index + 1) : undefined
}
