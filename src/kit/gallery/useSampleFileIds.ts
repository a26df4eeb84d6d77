import { createHttpClient } from '../../lib/http.ts'
import { parseNumericId, toObjectList } from '../../lib/read.ts'
import { useLoad } from '../data/index.ts'

const request = createHttpClient({ fallbackMessage: 'The files could not be loaded.' })

/**
 * Returns the ids of files on the local service, for examples that display one. Without a service,
 * the files can't be displayed.
 */
export function useSampleFileIds(...names: string[]): readonly number[] | undefined {
  const { data, error } = useLoad(['sample files', names], async () => {
    const { files } = await request('/api/files', { query: { per_page: 100 } })
    return names.map((name) =>
      parseNumericId(toObjectList(files).find((file) => file['name'] === name)?.['id']),
    )
  })
  return data || error ? names.map((_, index) => data?.[index] ?? index + 1) : undefined
}
