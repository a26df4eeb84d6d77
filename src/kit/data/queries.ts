import { QueryClient } from '@tanstack/react-query'

/** Holds what the open panels show; a panel that closes leaves nothing behind. */
export const createQueries = () =>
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
