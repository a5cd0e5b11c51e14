import { Download, ExternalLink, File, Image, Link } from 'lucide-react';
import { useId, useState, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { AssetDownloadRecord, MomentDetailRecord, SourceType } from '../../../api/records/moment';
import { parseUrl } from '../../../core/util/parseUrl';
import { safeHref } from '../../../core/util/safeHref';
import { attachmentsOf, formatAttachmentSize } from './attachments';
import './attachments.css';
import { useAttachmentLinks } from './useAttachmentLinks';

/** The same in every language. */
const namesByType: Partial<Record<SourceType, string>> = { image: 'Image', pdf: 'PDF' };

export function AttachmentList({ detail }: { detail: MomentDetailRecord }) {
  const { t } = useTranslation();
  const headingId = useId();
  const files = attachmentsOf(detail);
  const addresses = detail.sources.filter(({ type, uri }) => type === 'link' && safeHref(uri));
  const links = useAttachmentLinks(files.map(({ asset_id }) => asset_id!));
  if (files.length === 0 && addresses.length === 0) return null;
  return (
    <section className="pv-attachments" aria-labelledby={headingId}>
      <h3 id={headingId} className="pv-kicker">
        {t('detail.attachments')}
      </h3>
      <ul className="pv-attachments__list">
        {files.map(({ type, asset_id }, index) => (
          <li key={index}>
            <FileAttachment type={type} link={links[asset_id!]} />
          </li>
        ))}
        {addresses.map(({ uri = '' }, index) => (
          <li key={index}>
            <Attachment
              href={safeHref(uri)}
              picture={<Link size={20} />}
              name={parseUrl(uri)?.host.replace(/^www\./, '') ?? uri}
              note={uri}
              Action={ExternalLink}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}

/** `link` is missing while it is being fetched, and null when there is none to be had. */
function FileAttachment({ type, link }: { type: SourceType; link?: AssetDownloadRecord | null }) {
  const { t } = useTranslation();
  const Icon = type === 'image' ? Image : File;
  const isPicture = link?.asset.mime_type.startsWith('image/');
  return (
    <Attachment
      href={safeHref(link?.download_url)}
      picture={isPicture ? <Thumbnail link={link!} /> : <Icon size={20} />}
      name={link?.asset.filename || namesByType[type] || t('detail.attachment')}
      note={
        link
          ? formatAttachmentSize(link.asset.size_bytes)
          : t(link === null ? 'detail.attachmentUnavailable' : 'detail.attachmentLoading')
      }
      Action={Download}
    />
  );
}

/** Keeps the address that it was drawn from: a new one for the same picture would only load it again. */
function Thumbnail({ link: { download_url } }: { link: AssetDownloadRecord }) {
  const [address, setAddress] = useState(download_url);
  return <img src={safeHref(address)} alt="" onError={() => setAddress(download_url)} />;
}

interface AttachmentProps {
  href: string | undefined;
  picture: ReactNode;
  name: string;
  note: string;
  Action: typeof Download;
}

function Attachment({ href, picture, name, note, Action }: AttachmentProps) {
  return (
    <a
      className="pv-attachment"
      href={href}
      target="_blank"
      rel="noreferrer"
      role={href ? undefined : 'link'}
      aria-disabled={href ? undefined : true}
    >
      <span className="pv-attachment__picture" aria-hidden="true">
        {picture}
      </span>
      <span className="pv-attachment__words">
        <span className="pv-attachment__name pv-truncate">{name}</span>
        <span className="pv-attachment__note pv-truncate">{note}</span>
      </span>
      {href && <Action size={16} className="pv-attachment__action" aria-hidden="true" />}
    </a>
  );
}
