/*
 * Lays out the profile's cards and the titled sections within them. A section keeps its class and
 * children to itself and passes everything else on to its header, where the id lands on the
 * heading that labels the section.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

/**
 * The empty default keeps the word undefined out of the class list.
 */
export function ProfileCard({ className = '', children }: { className?: string; children: ReactNode }) {
  return <div className={`pv-card ${className}`}>{children}</div>;
}

interface ProfileSectionProps {
  /** Of the heading, which names the section. */
  id: string;
  icon: LucideIcon;
  title: string;
  description?: ReactNode;
  action?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A part of a card with its heading. */
export function ProfileSection({ className = '', children, ...header }: ProfileSectionProps) {
  return (
    <section className={`pv-profile-section ${className}`} aria-labelledby={header.id}>
      <SectionHeader {...header} />
      {children}
    </section>
  );
}

/**
 * Omit keeps these props in step with what the section spreads into it.
 */
function SectionHeader({
  id,
  icon: Icon,
  title,
  description,
  action,
}: Omit<ProfileSectionProps, 'className' | 'children'>) {
  return (
    <header className="pv-profile-section__head">
      <span className="pv-summary-icon">
        <Icon size={16} strokeWidth={2.1} aria-hidden="true" />
      </span>
      <h2 id={id} className="pv-h3 pv-truncate" title={title}>
        {title}
      </h2>
      {description && <span className="pv-profile-section__note">{description}</span>}
      {action}
    </header>
  );
}
