/**
 * Holds the US time zones that the time zone field offers first, and finds the entry for a stored
 * zone name. An entry is offered under its id, while its aliases serve to recognize stored names,
 * so that such a name appears under the familiar label.
 */
interface UsZone {
  id: string
  label: string
  /** Other names of the same time zone. */
  aliases: readonly string[]
}

/** US time zones, which are listed first. */
export const US_TIME_ZONES: readonly UsZone[] = [
  {
    id: 'America/New_York',
    label: 'Eastern Time (ET — EST / EDT)',
    aliases: [
      'America/Detroit',
      'US/Eastern',
      'America/Indiana/Indianapolis',
      'America/Indianapolis',
      'America/Kentucky/Louisville',
      'America/Louisville',
    ],
  },
  {
    id: 'America/Chicago',
    label: 'Central Time (CT — CST / CDT)',
    aliases: [
      'US/Central',
      'America/Indiana/Knox',
      'America/Indiana/Tell_City',
      'America/Menominee',
      'America/North_Dakota/Center',
      'America/North_Dakota/New_Salem',
      'America/North_Dakota/Beulah',
    ],
  },
  {
    id: 'America/Denver',
    label: 'Mountain Time (MT — MST / MDT)',
    aliases: ['US/Mountain', 'America/Boise'],
  },
  {
    id: 'America/Los_Angeles',
    label: 'Pacific Time (PT — PST / PDT)',
    aliases: ['US/Pacific'],
  },
  {
    id: 'America/Anchorage',
    label: 'Alaska Time (AKT)',
    aliases: [
      'US/Alaska',
      'America/Juneau',
      'America/Nome',
      'America/Sitka',
      'America/Yakutat',
      'America/Metlakatla',
    ],
  },
  { id: 'Pacific/Honolulu', label: 'Hawaii Time (HST)', aliases: ['US/Hawaii'] },
  { id: 'America/Phoenix', label: 'Arizona (no daylight saving)', aliases: ['US/Arizona'] },
]

/**
 * Returns undefined for other zones and for an empty string. "US/Pacific" equals no id, but is
 * among the aliases of America/Los_Angeles, so that entry is returned. Names must match exactly,
 * including case.
 */
export const findUsTimeZone = (zone: string) =>
  US_TIME_ZONES.find(({ id, aliases }) => id === zone || aliases.includes(zone))
