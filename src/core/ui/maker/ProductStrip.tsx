// What else the maker of Parlevo makes: below the landing page and the public conference pages.
import { GraduationCap } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { productsFor, type Product } from './products';
import { TesseractMark } from './TesseractMark';
import './maker.css';

const products = productsFor(globalThis.location?.hostname ?? '');

export function ProductStrip() {
  const { t } = useTranslation();
  return (
    <section className="pv-product-strip" aria-label={t('products.title')}>
      <p className="pv-product-strip__label">
        {t('products.title')}
        <TesseractMark className="pv-product-strip__cube" />
      </p>
      <div className="pv-product-line">
        {products.map((product) => (
          <ProductCard key={product.id} {...product} />
        ))}
      </div>
    </section>
  );
}

function ProductCard({ id, name, blurb, site }: Product) {
  const { t } = useTranslation();
  const content = (
    <>
      <span className="pv-product-card__mark" aria-hidden="true">
        {id === 'tavrino' ? (
          <GraduationCap size={17} strokeWidth={1.75} />
        ) : (
          <img src={`/products/${id}.png`} alt="" width={30} height={30} loading="lazy" />
        )}
      </span>
      <span className="pv-product-card__name">
        {name}
        {site && (
          <span className="pv-product-card__arrow" aria-hidden="true">
            ↗
          </span>
        )}
      </span>
      <span className="pv-product-card__blurb">{t(blurb)}</span>
    </>
  );
  if (!site) return <div className="pv-product-card">{content}</div>;
  return (
    <a className="pv-product-card" href={site} target="_blank" rel="noopener noreferrer">
      {content}
    </a>
  );
}
