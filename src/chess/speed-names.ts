import { translate } from '../foundation/i18n/translate.ts';

/** The names of the speeds of play, by the service's words. They are in the order of its codes, which begin with 0. */
export const speedNames = () => ({
  bullet: translate('Bullet'),
  blitz: translate('Blitz'),
  rapid: translate('Rapid'),
  long: translate('Long'),
  correspondence: translate('Correspondence'),
});
