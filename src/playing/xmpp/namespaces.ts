/** Logging in. */
export const SASL = 'urn:ietf:params:xml:ns:xmpp-sasl';

/** A user's list of friends. */
export const ROSTER = 'jabber:iq:roster';

/** Entering a room; what the room tells its occupants has "#user" added. */
export const MUC = 'http://jabber.org/protocol/muc';
