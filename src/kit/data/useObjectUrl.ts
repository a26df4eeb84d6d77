import { useMemo, useSyncExternalStore } from 'react'

/** An object URL for a file or recording in memory. It is revoked when the component unmounts. */
export function useObjectUrl(blob: Blob | null | undefined): string | undefined {
  const store = useMemo(() => createObjectUrlStore(blob), [blob])
  return useSyncExternalStore(store.subscribe, store.getUrl, store.getUrl)
}

function createObjectUrlStore(blob: Blob | null | undefined) {
  let url: string | undefined
  return {
    getUrl: () => url,
    subscribe() {
      const createdUrl = blob ? URL.createObjectURL(blob) : undefined
      url = createdUrl
      return () => {
        url = undefined
        if (createdUrl) URL.revokeObjectURL(createdUrl)
      }
    },
  }
}
