/*
 * Defines the element that shows the terms of service. Its text has three parts: a short summary,
 * the general terms, and a numbered list of clauses, one of which holds a list of its own. All of
 * it is put together when the base class first draws the element, so the texts are translated then
 * and not at the import. Small functions build the list, which keeps the markup of an item in one
 * place.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { deployment } from '../deployment.ts';
import { LegalPage, section } from './legal-page.ts';

/** What users agree to by using the service. */
class TermsOfService extends LegalPage {
  /**
   * Builds the two links first, because they go into sentences of the sections below.
   */
  protected _text(): Markup {
    // Opens in a new tab, so the reader doesn't lose the place in the terms. With `noopener`, the
    // opened page gets no reference to this window.
    const contact = html`<a href="${deployment.contactPage}" target="_blank" rel="noopener">${translate('contact page')}</a>`;
    // The path must stay the address of the privacy page, which its feature derives from the view
    // "privacy". If that view is renamed, this link has to follow.
    const privacy = html`<a class="ov-mobile-route-link" href="/privacy">${translate('privacy policy')}</a>`;
    // A section takes plain texts and markup side by side. Here the first paragraph is a plain
    // text, and the second is markup, because it contains a link.
    const gist = section(
      translate('In short'),
      translate(
        'Deriri is a place to train and to play chess. Solve and play without outside help, and speak to others as you would across a real board.',
      ),
      translateMarkup('If you find something that breaks these terms, please tell us on our {LINK}.', {
        LINK: contact,
      }),
    );
    // The link to the privacy policy makes that page a part of these terms, so a change there also
    // changes what users agree to here.
    const terms = section(
      translate('The terms'),
      translate('These terms govern every use of Deriri: its app, its website, and all that is offered through them.'),
      translateMarkup('Our {LINK} is a part of them.', { LINK: privacy }),
      translate('By using the service you accept these terms. If you do not accept them, you may not use it.'),
    );
    // The clauses are list items and so need the `<ol>` around them. The browser numbers them: a
    // clause that is inserted as the third moves all later ones up by one.
    return html`<h1 class="ov-typo--h4 ov-tos-header">${translate('Terms of service of Deriri')}</h1>
      <p class="ov-hidden">${translate('These terms are available in English only.')}</p>
      ${gist}${terms}<ol>${clauses()}</ol>`;
  }
}

/**
 * Adds the full stop after the name itself, so names are passed without one: "Your account" is
 * shown as "Your account." in bold. What is passed as `more` follows the text within the same item
 * and gets no number of its own. Only the clause on posted content uses it; for the others, the
 * template receives undefined there.
 */
function clause(name: string, text: string, more?: Markup): Markup {
  return html`<li><strong>${name}.</strong> ${text}${more}</li>`;
}

/**
 * The order here is the order on the page. The clause on the end of use refers to those on
 * ownership, warranty, liability and indemnity by their subject, not by number. They can therefore
 * be moved freely, but if one is removed or gets another subject, that sentence has to change too.
 */
function clauses(): Markup[] {
  // Kept apart from the clause's text because it comes after the list of assurances, as the
  // closing sentence of the same item.
  const licence = translate(
    'By posting you grant us a worldwide, free and non-exclusive licence to copy, adapt and publish the content as a part of the service.',
  );
  return [
    clause(
      translate('Your account'),
      translate(
        'Keep your password safe: you answer for all that is done with your account. Each person may have one account, and may not share it. Tell us at once if somebody else has used yours.',
      ),
    ),
    clause(
      translate('What you post'),
      translate(
        'You answer for the comments, annotations and other content that you post. By posting you assure us that:',
      ),
      html`<ul>${assurances().map((text) => html`<li>${text}</li>`)}</ul>${licence}`,
    ),
    clause(
      translate('Removal of content'),
      translate('We may refuse or remove any content that in our judgement breaks these terms or does harm.'),
    ),
    clause(
      translate('Limits of use'),
      translate(
        'In rated or ranked activities you may use no outside help: no engines, other sites, other people, tablebases, databases or books. Engine evaluations, statistics and other data that we send you are for your personal use only. Commercial use of the service or of its data needs our permission.',
      ),
    ),
    clause(
      translate('Other users'),
      translate(
        'Your dealings with other users are between you and them. We may step into a dispute, but we do not have to.',
      ),
    ),
    clause(
      translate('What you read'),
      translate(
        'We cannot check all that users post. It may be wrong, offensive or harmful, and you use it at your own risk.',
      ),
    ),
    clause(
      translate('Other sites'),
      translate(
        'We do not control the sites that the service links to or that link to it, and we do not answer for their content.',
      ),
    ),
    clause(
      translate('Claims of infringement'),
      translate(
        'If you believe that something here infringes your rights, tell us what it is and where. We will look into it, and may remove it and close the accounts of those who infringe repeatedly.',
      ),
    ),
    clause(
      translate('Intellectual property'),
      translate(
        'The service, its name and its logo remain our property or that of our licensors. These terms transfer none of it to you.',
      ),
    ),
    clause(
      translate('Digital content'),
      translate(
        'Books, videos and other digital content remain the property of their authors or publishers. You may use them within the service only.',
      ),
    ),
    clause(
      translate('Changes to these terms'),
      translate(
        'We may change these terms. If you go on using the service after a change is published, you accept it.',
      ),
    ),
    clause(
      translate('End of use'),
      translate(
        'You may stop using the service at any time, and we may end your access at any time. The clauses on ownership, warranty, liability and indemnity continue to hold.',
      ),
    ),
    clause(
      translate('No warranty'),
      translate(
        'The service is provided as it is. As far as the law allows, we do not warrant that it is free of faults, always available or fit for a particular purpose.',
      ),
    ),
    clause(
      translate('Limit of liability'),
      translate(
        'As far as the law allows, we are not liable for indirect damage or lost data, nor for more than you paid us in the twelve months before a claim.',
      ),
    ),
    clause(
      translate('Your assurance'),
      translate(
        'You assure us that your use of the service keeps to these terms and to the laws that apply to you, and that it violates the rights of nobody.',
      ),
    ),
    clause(
      translate('Indemnity'),
      translate(
        'You will hold us harmless from claims and costs that arise from your use of the service or from your breach of these terms.',
      ),
    ),
    clause(
      translate('Final provisions'),
      translate(
        'These terms are the whole agreement between you and us. If one clause is invalid, the others remain in force. If we do not enforce a clause, we do not give it up.',
      ),
    ),
  ];
}

/**
 * Each text completes the sentence "By posting you assure us that:", which is why it starts with a
 * small letter. All end with a semicolon except the last, which ends with a full stop. A new
 * assurance therefore goes before the last one, or the punctuation has to be moved.
 */
function assurances(): string[] {
  return [
    translate('it infringes the copyright, trademark or other rights of nobody;'),
    translate('you have the permission of everybody who holds rights in it, your employer included;'),
    translate('you keep to the licences under which you use the work of others in it;'),
    translate('it holds no malicious software and no link to any;'),
    translate('it is not spam, advertising or an attempt at fraud;'),
    translate('it is not obscene, threatening or hateful, and incites no violence;'),
    translate('it does not defame anybody or violate their privacy;'),
    translate('it does not pretend to come from somebody else;'),
    translate('it is described truthfully.'),
  ];
}

// Has to match the `tag` in the feature for this page. Elements with this name that are in the
// document already are upgraded at this moment, and get their text then.
customElements.define('terms-of-service', TermsOfService);
