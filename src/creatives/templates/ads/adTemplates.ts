/*
 * Holds the catalog of animated ad templates as plain data: texts, colors or a palette, and the
 * names of layouts and effects. Two kinds share a common base. Plain ads carry their own two
 * colors, while magazine ads name a palette from which their look is derived. Both kinds are
 * joined into one list for lookups by key, and `isMagazineAd` tells them apart again so that the
 * matching builder can be used.
 */
import type { DesignMotion } from '../../document/records.ts'

/**
 * These strings are also compared elsewhere: the group decides which middle texts and sample
 * pictures a magazine ad gets, and whether the user's photo goes in the corner of its scenes.
 */
export const AD_GROUPS = ['Photo stories', 'Service campaigns', 'Type & offers'] as const

/**
 * Derived from the array, so a new group extends the type too. `MIDDLE_SCENES` is a record over
 * this type and doesn't compile until the new group has its texts.
 */
export type AdGroup = (typeof AD_GROUPS)[number]

/**
 * Square brackets in the texts mark placeholders that the user replaces, and `\n` sets a line
 * break in a headline.
 */
interface AdTemplateBase {
  /**
   * Has to be unique across both lists, because a lookup takes the first match. The headlines of
   * plain ads also depend on the keys `before-after` and `service`, so renaming those changes the
   * texts of their scenes.
   */
  key: string
  name: string
  group: AdGroup
  /** Headline of the ad's first scene. `sub` is the text below it. */
  headline: string
  /**
   * In plain ads, it is repeated in each scene before the last one. In magazine ads, it appears in
   * the first scene only, because the middle scenes have their own texts.
   */
  sub: string
  /** Text at the end of the ad's last scene, which asks viewers to do something. */
  cta: string
  /**
   * The transition may be absent in a design's motion, but a template has to choose one.
   */
  transition: NonNullable<DesignMotion['transition']>
  /**
   * Becomes the `text_effect` of the whole design. The texts of magazine ads also get an animation
   * of their own, whose entrance depends on the palette instead.
   */
  effect: 'rise' | 'fade'
}

/** Template for an animated ad in which each scene has a photo, a headline and a line of text. */
export interface PlainAd extends AdTemplateBase {
  /**
   * Selects the photo box, the text areas and the animation preset. `textOnly` has no photo box
   * and gets a pale circle instead.
   */
  layout: 'split' | 'full' | 'frame' | 'textOnly'
  /**
   * Background of all scenes. White text is placed on it, so it needs to be dark. In the `full`
   * layout, it is also the color of the shadow behind the brand text.
   */
  color: string
  /**
   * Color of the headline, of the small bar at the bottom and, in `textOnly`, of the circle.
   */
  accent: string
}

/**
 * Template for an animated ad in which each scene has its own layout, like the pages of a magazine.
 */
export interface MagazineAd extends AdTemplateBase {
  /**
   * Each name needs a drawing function in `LAYOUTS`. `scrapbook` and `craft` share one and differ
   * in their motif.
   */
  layout:
    | 'journal'
    | 'mosaic'
    | 'scrapbook'
    | 'directory'
    | 'case-study'
    | 'craft'
    | 'offer-cards'
    | 'program'
    | 'type-play'
  /**
   * Apart from the colors, `atelier` turns on serif type and livelier animations. The presence of
   * this field is also what marks a template as a magazine ad.
   */
  palette: 'guide' | 'showcase' | 'atelier'
}

/**
 * The first entry is the fallback when a design is requested with an unknown key. The list
 * therefore must not be empty, and moving another template to the top changes that fallback.
 */
export const PLAIN_ADS: readonly PlainAd[] = [
  {
    key: 'opening',
    name: 'Grand opening',
    group: 'Photo stories',
    layout: 'split',
    headline: 'We’re open.\nCome on in.',
    sub: '[Opening day and address]',
    cta: '[Visit us: address and hours]',
    transition: 'fade',
    effect: 'rise',
    color: '#14243d',
    accent: '#e4b38e',
  },
  {
    key: 'spotlight',
    name: 'Product spotlight',
    group: 'Photo stories',
    layout: 'full',
    headline: 'Made for\nevery day.',
    sub: '[Your product and what it does]',
    cta: '[Where to find it]',
    transition: 'slide',
    effect: 'fade',
    color: '#302849',
    accent: '#f0b984',
  },
  {
    key: 'seasonal',
    name: 'Seasonal collection',
    group: 'Photo stories',
    layout: 'frame',
    headline: 'New this\nseason.',
    sub: '[Your collection or service]',
    cta: '[Available until: date]',
    transition: 'fade',
    effect: 'rise',
    color: '#713e31',
    accent: '#ffdbb2',
  },
  {
    key: 'before-after',
    name: 'Before & after',
    group: 'Service campaigns',
    layout: 'split',
    headline: 'See the\ndifference.',
    sub: '[What you did]',
    cta: '[Request a quote]',
    transition: 'slide',
    effect: 'rise',
    color: '#14344e',
    accent: '#b7e1f2',
  },
  {
    key: 'service',
    name: 'Service in three steps',
    group: 'Service campaigns',
    layout: 'frame',
    headline: 'Simple from\nstart to finish.',
    sub: '[Your service and area]',
    cta: '[Book your first visit]',
    transition: 'fade',
    effect: 'fade',
    color: '#42284e',
    accent: '#d9bee9',
  },
  {
    key: 'property',
    name: 'Spaces worth seeing',
    group: 'Service campaigns',
    layout: 'full',
    headline: 'Step inside.',
    sub: '[Address or project]',
    cta: '[Schedule a tour]',
    transition: 'fade',
    effect: 'rise',
    color: '#5a233d',
    accent: '#ecd2bf',
  },
  {
    key: 'offer',
    name: 'Bold offer reveal',
    group: 'Type & offers',
    layout: 'textOnly',
    headline: 'Don’t miss\nthis one.',
    sub: '[Your offer and terms]',
    cta: '[How to get it and when it ends]',
    transition: 'cut',
    effect: 'rise',
    color: '#212944',
    accent: '#ffbe91',
  },
  {
    key: 'event',
    name: 'Save the date',
    group: 'Type & offers',
    layout: 'textOnly',
    headline: 'Save\nthe date.',
    sub: '[Event, day, and time]',
    cta: '[Location and how to RSVP]',
    transition: 'slide',
    effect: 'fade',
    color: '#522945',
    accent: '#ffba88',
  },
  {
    key: 'quote',
    name: 'Customer story',
    group: 'Type & offers',
    layout: 'frame',
    headline: '“[What your\ncustomer said]”',
    sub: '[Name, with permission]',
    cta: '[Tell us about your project]',
    transition: 'fade',
    effect: 'fade',
    color: '#333b48',
    accent: '#d4dcef',
  },
]

/**
 * Not exported, so other modules reach these templates through `AD_TEMPLATES`. The entries have no
 * colors of their own; `getAdColors` derives them from the palette.
 */
const MAGAZINE_ADS: readonly MagazineAd[] = [
  {
    key: 'photo-journal',
    name: 'Photo journal',
    group: 'Photo stories',
    layout: 'journal',
    headline: 'A look behind\nthe scenes.',
    sub: '[What you make or do]',
    cta: '[Come see for yourself]',
    transition: 'fade',
    effect: 'rise',
    palette: 'guide',
  },
  {
    key: 'collection-grid',
    name: 'Collection in focus',
    group: 'Photo stories',
    layout: 'mosaic',
    headline: 'Pieces that\nbelong together.',
    sub: '[Your collection]',
    cta: '[See it all: website or store]',
    transition: 'slide',
    effect: 'fade',
    palette: 'showcase',
  },
  {
    key: 'paper-story',
    name: 'Paper story · artistic',
    group: 'Photo stories',
    layout: 'scrapbook',
    headline: 'Little things\nworth keeping.',
    sub: '[The story behind it]',
    cta: '[Read the full story]',
    transition: 'fade',
    effect: 'rise',
    palette: 'atelier',
  },
  {
    key: 'service-guide',
    name: 'Your local service guide',
    group: 'Service campaigns',
    layout: 'directory',
    headline: 'Help is right\naround the corner.',
    sub: '[Your services and area]',
    cta: '[Call or email us]',
    transition: 'slide',
    effect: 'rise',
    palette: 'guide',
  },
  {
    key: 'project-story',
    name: 'Inside the project',
    group: 'Service campaigns',
    layout: 'case-study',
    headline: 'From first call\nto last detail.',
    sub: '[Project and location]',
    cta: '[Start your project]',
    transition: 'fade',
    effect: 'fade',
    palette: 'showcase',
  },
  {
    key: 'craft-story',
    name: 'Made with care · artistic',
    group: 'Service campaigns',
    layout: 'craft',
    headline: 'Made by hand,\nmade for you.',
    sub: '[Your craft]',
    cta: '[Order your own]',
    transition: 'fade',
    effect: 'rise',
    palette: 'atelier',
  },
  {
    key: 'offer-cards',
    name: 'Offer with the details',
    group: 'Type & offers',
    layout: 'offer-cards',
    headline: 'Here’s exactly\nwhat you get.',
    sub: '[Your offer]',
    cta: '[How to get it]',
    transition: 'slide',
    effect: 'rise',
    palette: 'guide',
  },
  {
    key: 'event-program',
    name: 'Event program',
    group: 'Type & offers',
    layout: 'program',
    headline: 'A day worth\nthe trip.',
    sub: '[Event, day, and location]',
    cta: '[Save your spot]',
    transition: 'fade',
    effect: 'fade',
    palette: 'showcase',
  },
  {
    key: 'type-play',
    name: 'Type in bloom · artistic',
    group: 'Type & offers',
    layout: 'type-play',
    headline: 'Say it\nin color.',
    sub: '[Your message]',
    cta: '[Where to find you]',
    transition: 'cut',
    effect: 'rise',
    palette: 'atelier',
  },
]

export type AdTemplate = PlainAd | MagazineAd

/**
 * Plain ads come first, so a plain ad would win if a magazine ad had the same key.
 */
export const AD_TEMPLATES: readonly AdTemplate[] = [...PLAIN_ADS, ...MAGAZINE_ADS]

/**
 * Tests for the property itself, not for its value. A plain ad that was given a `palette` would be
 * sent to the magazine builder, which has no drawing function for its layout.
 */
export const isMagazineAd = (template: AdTemplate): template is MagazineAd => 'palette' in template
