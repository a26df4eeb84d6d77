import { useMemo, useSyncExternalStore } from 'react'

/** An address for a file or recording that is only in memory, for as long as it is shown. */
export function useObjectUrl(blob: Blob | null | undefined): string | undefined {
  const place = useMemo(() => placeFor(blob), [blob])
  return useSyncExternalStore(place.hold, place.read, place.read)
}

function placeFor(blob: Blob | null | undefined) {
  let address: string | undefined
  return {
    read: () => address,
    hold() {
      const held = blob ? URL.createObjectURL(blob) : undefined
      address = held
      return () => {
        address = undefined
        if (held) URL.revokeObjectURL(held)
      }
    },
  }
}
