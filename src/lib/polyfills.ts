/** Adds functions that the app uses and older browsers lack, such as that of an iPhone 8. */
export function installPolyfills(): void {
  addMissingMembers(URL, {
    canParse(address: string, base?: string) {
      try {
        return Boolean(new URL(address, base))
      } catch {
        return false
      }
    },
  })
  addMissingMembers(URLSearchParams.prototype, {
    get size() {
      return [...(this as unknown as URLSearchParams)].length
    },
  })
  addMissingMembers(String.prototype, {
    toWellFormed(this: string) {
      return this.replace(/\p{Surrogate}/gu, '\uFFFD')
    },
  })
  // Make streams iterable with `for await`. Even the newest Safari lacks this, and the PDF library
  // needs it to render pages.
  addMissingMembers(ReadableStream.prototype, {
    async *[Symbol.asyncIterator](this: ReadableStream<unknown>) {
      const reader = this.getReader()
      for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value
    },
  })
  addMissingMembers(Array.prototype, {
    toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
      return [...this].sort(compare)
    },
    toReversed(this: unknown[]) {
      return [...this].reverse()
    },
    toSpliced(this: unknown[], ...change: Parameters<unknown[]['splice']>) {
      const copy = [...this]
      copy.splice(...change)
      return copy
    },
    with(this: unknown[], index: number, value: unknown) {
      const copy = [...this]
      copy.splice(index, 1, value)
      return copy
    },
  })
}

function addMissingMembers(target: object, polyfills: object) {
  for (const name of Reflect.ownKeys(polyfills)) {
    const member = Object.getOwnPropertyDescriptor(polyfills, name)
    // Don't make the added functions enumerable, because `for…in` loops over arrays would include
    // them.
    if (!(name in target)) Object.defineProperty(target, name, { ...member, enumerable: false })
  }
}
