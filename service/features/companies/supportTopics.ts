/**
 * Questions that customers ask a roofer. Each has a topic, the answer, and sometimes the situation
 * in which it applies.
 */
export const SUPPORT_TOPICS: readonly (readonly [string, string, string?])[] = [
  [
    'Water drips from the ceiling',
    'Put a bucket under it and turn off the lights in that room. Tell us your address, and we’ll come with a tarp the same day.',
    'It is raining, or has just rained',
  ],
  [
    'Storm damage',
    'Please stay off the roof. Take photos from the ground and keep any fallen tiles. We’ll write the report for your insurer.',
  ],
  [
    'A gutter overflows',
    'Usually, leaves are blocking the downspout. A cleaning costs $140 per visit.',
  ],
  ['How long does a new roof take?', 'Three to five dry days for a house, longer for slate.'],
  [
    'Moss on the roof',
    'Brush it off downward. Never use a pressure washer. We remove moss in spring.',
  ],
  ['Do I need a permit?', 'For a new roof, yes. We’ll apply for it. It takes about two weeks.'],
  [
    'Can you work in winter?',
    'Yes, on dry days above 40 degrees. Shingles don’t seal in colder weather.',
  ],
  ['What happens to the waste?', 'It goes into our dumpster, which we take away on the last day.'],
  ['Do I have to be home?', 'Only on the first morning, to show us where we can set up.'],
  [
    'Noise',
    'We hammer between 8 AM and 5 PM. We only work on Saturdays if you and your neighbors agree.',
  ],
  [
    'Which shingles are right for my roof?',
    'That depends on its pitch. We’ll bring samples to the inspection.',
  ],
  [
    'A skylight leaks',
    'Wipe it dry and close it. If water comes back without rain, it’s just condensation.',
  ],
  [
    'Is there asbestos in my roof?',
    'Roofs built before 1980 may contain asbestos. We test for it before we start.',
  ],
  ['How do I pay?', 'One third with the order, the rest within 14 days of our last day on site.'],
  ['Solar panels', 'We work with your electrician to take them down and reinstall them.'],
  ['Warranty', 'Ten years on our work. Call us before anyone else repairs it.'],
]
