/**
 * Questions that customers ask a roofer. Each has a topic, the answer, and sometimes the situation
 * in which it applies.
 */
export const SUPPORT_TOPICS: readonly (readonly [string, string, string?])[] = [
  [
    'Water drips from the ceiling',
    'Put a bucket below it and switch off the lights in that room. Tell us the address: somebody comes with a tarpaulin on the same day.',
    'It is raining, or has just rained',
  ],
  [
    'Storm damage',
    'Please stay off the roof. Take photos from the ground and keep every tile that has fallen. We write the report for your insurer.',
  ],
  ['A gutter overflows', 'Most often leaves block the downspout. A cleaning costs $140 a visit.'],
  ['How long does a new roof take?', 'Three to five dry days for a house, longer for slate.'],
  ['Moss on the roof', 'Brush it off downwards, never with high pressure. We do it in spring.'],
  ['Do I need a permit?', 'For a new roof yes. We apply for it; it takes about two weeks.'],
  ['Can you work in winter?', 'Yes, on dry days above 40 degrees. Shingles need that to seal.'],
  ['Where do you put the waste?', 'Into our own container. It leaves with us on the last day.'],
  ['Must I be at home?', 'Only on the first morning, to agree on where we may stand.'],
  ['Noise', 'We hammer between 8 and 5. On Saturdays only when you and your neighbors agree.'],
  ['Which shingles fit my roof?', 'That depends on its pitch. The inspection tells, with samples.'],
  [
    'A skylight leaks',
    'Wipe it dry and close it. If water comes back without rain it is only damp air.',
  ],
  [
    'Is there asbestos in my roof?',
    'Roofs from before 1980 may hold some. We test it before we touch it.',
  ],
  ['How do I pay?', 'A third with the order, the rest within 14 days of the last day on site.'],
  ['Solar panels', 'We take them down and put them up again together with your electrician.'],
  ['Warranty', 'Ten years on our work. Call us before anybody else repairs it.'],
]
