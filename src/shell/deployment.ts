// The build replaces these very words: taken apart, `import.meta` has no `env`.
const env = import.meta.env;

/** The addresses at which players reach those who run the service. A build sets them; see the README. */
export const deployment = {
  supportAddress: env.DERIRI_SUPPORT_ADDRESS || 'support@deriri.example',
  privacyAddress: env.DERIRI_PRIVACY_ADDRESS || 'privacy@deriri.example',
  contactPage: env.DERIRI_CONTACT_PAGE || 'https://deriri.example/contact',
  /** The stores' pages for writing a review of the app. */
  androidReviewPage: env.DERIRI_ANDROID_REVIEW_PAGE || 'market://details?id=example.deriri.app',
  iosReviewPage: env.DERIRI_IOS_REVIEW_PAGE || 'https://deriri.example/review',
};
