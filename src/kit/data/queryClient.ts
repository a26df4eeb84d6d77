import { QueryClient } from '@tanstack/react-query'

/** The cache for open panels. Data is removed when its panel closes, except with `keepForAnHour`. */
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
