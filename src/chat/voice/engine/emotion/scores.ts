export interface EmotionScore {
  name?: unknown
  score?: unknown
}

/** Calculates the average intensity of each emotion. */
export class EmotionScoreAggregator {
  readonly #scores = new Map<string, number[]>()

  get isEmpty(): boolean {
    return this.#scores.size === 0
  }

  addFrame(emotions: readonly EmotionScore[]): void {
    for (const { name, score } of emotions) {
      if (typeof name !== 'string' || typeof score !== 'number') continue
      const key = name.toLowerCase()
      this.#scores.set(key, [...(this.#scores.get(key) ?? []), score])
    }
  }

  snapshot(): Record<string, number> {
    return Object.fromEntries(
      [...this.#scores].map(([name, scores]) => {
        const sum = scores.reduce((total, score) => total + score, 0)
        return [name, roundToDecimals(sum / scores.length, 4)]
      }),
    )
  }
}

export const roundToDecimals = (value: number, digits: number) => Number(value.toFixed(digits))
