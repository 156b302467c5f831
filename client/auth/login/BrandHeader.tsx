/*
 * Draws the top of the sign-in page: the brand, a caption and, while a sign-in runs, a progress
 * bar. The outer component hands the brand its three props unchanged and turns the percentage into
 * a fraction for the stylesheet.
 */
import styles from "./login.module.css";

/** The brand, and how far the sign-in has come. */
export function BrandHeader({
  isMobile,
  logoSrc,
  withTagline,
  progress,
}: {
  isMobile: boolean;
  logoSrc: string;
  withTagline: boolean;
  /** Per cent, while a sign-in is running. */
  progress: number | undefined;
}) {
  // Progress is compared with undefined, not tested for truth, so the bar also shows at 0, where a
  // sign-in starts.
  return (
    <header className={styles.brand}>
      <Brand isMobile={isMobile} logoSrc={logoSrc} withTagline={withTagline} />
      <p className={styles.caption}>SISTEMA DE GESTIÓN INTEGRAL</p>
      {progress !== undefined && (
        <div
          className={styles.progress}
          role="status"
          aria-label="Ingresando al ERP"
          style={{ "--progress": progress / 100 }}
        >
          <span className={styles.fill} />
          <span className={styles.rocket} aria-hidden>
            🚀
          </span>
        </div>
      )}
    </header>
  );
}

function Brand({
  isMobile,
  logoSrc,
  withTagline,
}: {
  isMobile: boolean;
  logoSrc: string;
  withTagline: boolean;
}) {
  // The bare logo carries the name in its alt text. In the heading below the aria-label does that,
  // so the image there has an empty alt and the name isn't read out twice.
  if (!isMobile && !withTagline) return <img className={styles.logo} src={logoSrc} alt="Talvo One" />;
  return (
    <h1 className={styles.wordmark} aria-label="Talvo One ERP y CRM">
      {isMobile ? <strong>Talvo One</strong> : <img className={styles.logo} src={logoSrc} alt="" />}
      <span className={styles.tagline}>
        ERP &amp; CRM<sup>®</sup>
      </span>
    </h1>
  );
}
