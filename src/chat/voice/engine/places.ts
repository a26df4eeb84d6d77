/** Lets so many work at a time. The others wait in line, and get a place as soon as one is free. */
export function createPlaces(count: number) {
  const waiting: (() => void)[] = []
  let free = count
  return {
    async take(): Promise<void> {
      if (free > 0) free--
      else await new Promise<void>((enter) => waiting.push(enter))
    },
    leave(): void {
      const next = waiting.shift()
      if (next) next()
      else free++
    },
  }
}
