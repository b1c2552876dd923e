/*
 * Defines the element that shows the privacy policy. The base class asks for the text when the
 * element is added to the document while still empty, and the text is then put together from an
 * introduction and a list of sections. The import alone registers the element, so the feature that
 * loads this code has nothing to call.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { deployment } from '../deployment.ts';
import { LegalPage, section } from './legal-page.ts';

/** What the service stores about its users, and why. */
class PrivacyPolicy extends LegalPage {
  /**
   * Runs at the first drawing only: an element that is removed and added again has its content
   * already and keeps it, in the language of that drawing.
   */
  protected _text(): Markup {
    // Markup of its own, which takes the place of {ADDRESS}. The sentence stays whole for
    // translation, and the link can stand wherever a language needs it.
    const address = html`<a href="mailto:${deployment.privacyAddress}">${deployment.privacyAddress}</a>`;
    return html`<h1 class="ov-typo--h4">${translate('Privacy policy of Deriri')}</h1>
      <p>${translateMarkup('If you have a question about your data, write to {ADDRESS}.', { ADDRESS: address })}</p>
      <p>${translate('This page says what we keep about you, why we keep it, and what you can do about it.')}</p>
      ${sections()}`;
  }
}

/**
 * A function and not a constant, so that the texts are translated when the page is drawn and not
 * when the code is imported. In each section, the first text becomes the heading and every further
 * one a paragraph: the section on cookies has a heading and three paragraphs. To split a
 * paragraph, pass two texts.
 */
function sections(): Markup[] {
  return [
    section(
      translate('E-mail addresses'),
      translate(
        'We ask for an e-mail address when you register, so that you can reset a lost password. We do not share it with anybody.',
      ),
      translate(
        'You get newsletters and notices by e-mail only if you have asked for them. You can turn them off in your settings at any time.',
      ),
    ),
    section(
      translate('Log files'),
      translate(
        'Our servers record your IP address, your kind of browser or device, the time of your visit and the pages that you open. We use these records to run the service, to find faults and to see how it is used.',
      ),
      translate(
        'For the sake of fair play they may also hold settings of your browser and screen, which help us to recognise a second account of the same person.',
      ),
    ),
    section(
      translate('Games and training'),
      translate(
        'We keep your games and the results of your training. They are public, and we use them to enforce fair play. A game belongs to both of its players, so it cannot be deleted. Chats are logged.',
      ),
    ),
    section(translate('Do Not Track'), translate('We do not act on the "Do Not Track" setting of a browser.')),
    section(
      translate('Cookies and web beacons'),
      translate('Our cookies keep you signed in, remember your settings and count visits.'),
      translate(
        'Where advertisements are shown, our partners may use cookies and web beacons of their own. We cannot read or control these; their own privacy policies apply.',
      ),
      translate('You can turn cookies off in the settings of your browser. If you block ours, you cannot sign in.'),
    ),
    section(
      translate('How long we keep your data'),
      translate('We keep your data under your e-mail address and user name until you ask us to remove it.'),
    ),
    section(
      translate('Your rights in the European Union'),
      translate(
        'As a citizen of the European Union you may ask to see the data that we hold about you, and to have it corrected or deleted. Your data may be moved to countries outside Europe.',
      ),
    ),
  ];
}

// The name must equal the `tag` of the feature, or the app would create an element without this
// class. A name can be defined only once in a document; a second call throws.
customElements.define('privacy-policy', PrivacyPolicy);
