/*
 * Builds sample calendar events whose dates are offsets from the current day, so the data stays
 * near today whenever it is created. The crew's events come from a function because one of them
 * links to a project whose id the caller supplies. The other sets are constants, computed once
 * when the module loads. Names and addresses are taken from the shared company data, so the events
 * agree with the customers, jobs and suppliers there.
 */
import { CUSTOMERS, JOBS, SUPPLIERS } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { StoredEvent } from './calendar.ts'

/**
 * Picks customers by position. Reordering CUSTOMERS would silently give these events other names
 * and addresses.
 */
const [whitfield, milton, dunmore, hale] = CUSTOMERS

/**
 * Partial, because a sample sets only the fields that matter to it. Whatever stores it has to
 * supply the rest.
 */
type Sample = Partial<StoredEvent>

/** Creates the sample calendar events for the whole crew. */
export const createCrewEvents = (projectId: string | null): Sample[] => [
  {
    summary: JOBS[0].name,
    start: dateFromNow(3),
    end: dateFromNow(6),
    isAllDay: true,
    location: whitfield.address,
    link_kind: 'project',
    link_id: projectId,
  },
  {
    summary: `Delivery from ${SUPPLIERS[0].company}`,
    start: dateFromNow(2),
    end: dateFromNow(3),
    isAllDay: true,
    busy: false,
  },
  {
    summary: 'Safety talk',
    start: dateTimeFromNow(-14, '07:00'),
    end: dateTimeFromNow(-14, '07:20'),
    recurrence: { frequency: 'weekly', until: dateFromNow(120) },
    location: 'Yard',
  },
  {
    summary: 'Storm watch',
    start: dateTimeFromNow(2, '21:00'),
    end: dateTimeFromNow(3, '02:00'),
    description: 'Tarps and ropes are in the big van.',
  },
  {
    summary: 'Roof inspection, Oak Lane',
    start: dateTimeFromNow(1, '09:00'),
    end: dateTimeFromNow(1, '10:30'),
    location: hale.address,
  },
]

/**
 * Tomorrow's parish hall inspection (10:00 to 11:00) overlaps the crew's Oak Lane inspection (9:00
 * to 10:30) by half an hour.
 */
export const OWN_EVENTS: Sample[] = [
  {
    summary: `Visit ${milton.company}`,
    start: dateTimeFromNow(1, '14:00'),
    end: dateTimeFromNow(1, '15:00'),
    location: milton.address,
    description: 'Check the gutters on the loading side.',
  },
  {
    summary: 'Roof inspection, parish hall',
    start: dateTimeFromNow(1, '10:00'),
    end: dateTimeFromNow(1, '11:00'),
    location: dunmore.address,
  },
]

/** The meeting that a customer has booked on the booking page. */
export const SAMPLE_BOOKING = {
  title: `Roof visit with ${whitfield.name}`,
  start: dateTimeFromNow(4, '15:30'),
  end: dateTimeFromNow(4, '16:00'),
  location: whitfield.address,
}

/** Events in the calendars of connected accounts. The keys are the names of these calendars. */
export const REMOTE_EVENTS: Record<string, Sample[]> = {
  Office: [
    {
      summary: 'Call with the insurance agent',
      start: dateTimeFromNow(1, '12:00'),
      end: dateTimeFromNow(1, '12:30'),
    },
    {
      summary: 'Payroll',
      start: dateTimeFromNow(5, '16:00'),
      end: dateTimeFromNow(5, '17:00'),
      busy: false,
    },
  ],
  Crew: [{ summary: 'Van inspection', start: dateFromNow(8), end: dateFromNow(9), isAllDay: true }],
}
