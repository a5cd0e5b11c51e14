import type { ReactNode } from 'react';
import { Navigate, useParams } from 'react-router';
import { routes } from '../../core/routes';

/** Moments once had their pages at "/meetings/7". */
export function NumericSlugRedirect({ children }: { children: ReactNode }) {
  const { slug = '' } = useParams();
  return /^[0-9]+$/.test(slug) ? <Navigate to={routes.moment(slug)} replace /> : children;
}

/** The schedule is a section of the conference's page. */
export function ScheduleRedirect() {
  const { slug = '' } = useParams();
  return <Navigate to={routes.conferenceSchedule(slug)} replace />;
}
