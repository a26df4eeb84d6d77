import { QueryClient } from '@tanstack/react-query'

/**
 * Creates the cache for the data of open panels. Data is removed when its panel closes, except with
 * `cacheForAnHour`.
 */
export const createQueryClient = () =>
  new QueryClient({
    defaultOptions: {
      queries: {
        retry: false,
        refetchOnWindowFocus: false,
        refetchOnReconnect: false,
        networkMode: 'always',
        gcTime: 0,
      },
    },
  })
