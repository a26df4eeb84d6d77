/** Something that was recorded for a goal, either directly or in the log of a plan. */
export interface GoalRecord {
  id: number
  /** What was done, for example "note", "progress" or "step". */
  action: string
  title: string
  note: string
  value: string | null
  unit: string
  /** Whether `value` is a new measurement, or is added to or subtracted from the previous one. */
  mode: 'measurement' | 'add' | 'subtract'
  recorded_at: string | null
  created_at: string
}

interface Measured {
  tracking_type: 'none' | 'number' | 'text'
  metric_unit: string
  metric_start: number | null
  metric_target: number | null
}

const MAX_POINTS = 240
const PAIR = /^(\d+(?:\.\d+)?)\s*\/\s*(\d+(?:\.\d+)?)$/

/** Returns the data for the charts of a goal. */
export function createGoalChartData(
  records: readonly GoalRecord[],
  goal: Measured,
  seriesName = 'Progress',
) {
  const readings = records
    .filter(({ value, recorded_at }) => value && recorded_at)
    .filter(({ unit }) => goal.tracking_type !== 'number' || unit === goal.metric_unit)
    .toSorted((a, b) => getRecordedTime(a) - getRecordedTime(b))
  const curves = new Map<string, { at: string; value: number; extracted: boolean }[]>()
  const addPointToCurve = (curveName: string, record: GoalRecord, value: number) =>
    curves.set(curveName, [
      ...(curves.get(curveName) ?? []),
      { at: record.recorded_at ?? record.created_at, value, extracted: false },
    ])
  for (const record of readings) {
    const pair = PAIR.exec(record.value ?? '')
    if (pair) {
      addPointToCurve('Systolic', record, Number(pair[1]))
      addPointToCurve('Diastolic', record, Number(pair[2]))
    } else if (!Number.isNaN(Number(record.value))) {
      const before = curves.get(seriesName)?.at(-1)?.value ?? 0
      const amount = Number(record.value)
      addPointToCurve(
        seriesName,
        record,
        { measurement: amount, add: before + amount, subtract: before - amount }[record.mode],
      )
    }
  }
  const series = [...curves].map(([curve, points]) => {
    const [first, latest] = [points[0]?.value ?? 0, points.at(-1)?.value ?? 0]
    const target = goal.tracking_type === 'number' ? goal.metric_target : null
    const baseline = goal.metric_start ?? first
    return {
      name: curve,
      unit: readings.at(-1)?.unit ?? '',
      count: points.length,
      points: limitPointCount(points),
      target,
      first: { value: first },
      latest: { value: latest },
      percent: target === null ? null : getProgressPercent(latest, baseline, target),
      baseline,
      baseline_label: goal.metric_start === null ? 'First reading' : 'Starting value',
      change: points.length > 1 ? latest - first : null,
      sampled: points.length > MAX_POINTS,
    }
  })
  return {
    series,
    record_count: records.length,
    reading_count: series[0]?.count ?? 0,
    available: true,
  }
}

/** Returns how far a goal's value has come from the start to the target, in percent. */
export const getProgressPercent = (value: number, start: number, target: number): number | null =>
  target === start ? null : Math.round(((value - start) / (target - start)) * 100)

const getRecordedTime = ({ recorded_at }: GoalRecord) => Date.parse(recorded_at ?? '')

const limitPointCount = <Point>(points: readonly Point[]): Point[] =>
  points.length <= MAX_POINTS
    ? [...points]
    : Array.from(
        { length: MAX_POINTS },
        (_, index) => points[Math.round((index * (points.length - 1)) / (MAX_POINTS - 1))] as Point,
      )
