/*
 * Keeps one user's list of games as an app would, connected directly to the service's switchboard.
 * The constructor registers a caller and asks once for the user's games; whatever the switchboard
 * sends to that caller goes through the app's own message handlers into the games model. The
 * model's events record when each game's clocks came in, and `describe` needs these times to work
 * out the clocks at the moment of the call.
 */
import { type Caller, type Switchboard, userAddress } from '../../service/xmpp/switchboard.ts';
import { readOwnXml, xml } from '../../service/xmpp/xml.ts';
import { BLACK, WHITE } from '../../src/chess/piece.ts';
import { runningClock } from '../../src/playing/board/running-clock.ts';
import { OurGames } from '../../src/playing/model/our-games.ts';
import { findAll } from '../../src/playing/xmpp/stanza.ts';
import { XmppComms } from '../../src/playing/xmpp/xmpp-comms.ts';
import { toMinutes } from './long-games.ts';

/** The list of a user's games in an app that stays open. After the first list, it gets only news. */
export class GameList {
  private readonly _games: OurGames;
  /** When the app got the clocks of each game. */
  private readonly _heardAt = new Map<string, number>();

  constructor(switchboard: Switchboard, name: string) {
    const xmpp = new XmppComms();
    xmpp.username = name;
    this._games = new OurGames(xmpp);
    // News of a known game overwrites its time, since its clocks start afresh from the values just
    // received.
    const note = (games: readonly { name: string }[]) => {
      for (const game of games) this._heardAt.set(game.name, Date.now());
    };
    this._games.on('ourGames:gamesUpdated', ({ gamesUpdated }) => note(gamesUpdated));
    this._games.on('ourGames:numGamesUpdate', ({ games }) => note(games));
    // Stanzas other than messages and iqs are dropped.
    const send: Caller['send'] = (kind, { from = '', type }, ...content) => {
      const stanza = readOwnXml(xml(kind, { from, type }, ...content)) as Element;
      if (kind === 'message') xmpp.onGameRoomMessage(stanza);
      else if (kind === 'iq') {
        xmpp._processGameStateMessages(findAll(stanza, 'game'), { ownGames: true, isReply: true });
      }
    };
    const rights = { isGuest: false, mayChat: () => true, readsChat: () => true };
    const caller: Caller = { name, jid: `${userAddress(name)}/app`, ...rights, send };
    switchboard.add(caller);
    // Asked last, so that the listeners and the caller are in place even if the answer comes at
    // once.
    const request = '<iq type="get" to="gameroom.play.localhost"><games my_games="True"/></iq>';
    switchboard.take(caller, readOwnXml(request) as Element);
  }

  /** What the list shows, as `LongGames.describe` does, apart from draw offers. */
  describe() {
    return this._games
      .getSortedGamesAsArray()
      .map((game) => {
        // The second field of the position is the side to move. Without a position, it counts as
        // Black's.
        const toMove = game.current_position?.split(' ')[1] === 'w' ? WHITE : BLACK;
        const isAway = (colour: number) => Boolean(colour === WHITE ? game.white_vacation : game.black_vacation);
        const running = runningClock({ ply: Number(game.ply), toMove }, false, isAway);
        const passed = (Date.now() - (this._heardAt.get(game.name) ?? 0)) / 1000;
        // Only the running clock loses the time since the news: 600 seconds heard 90 seconds ago
        // become 510, while the other side keeps its 600.
        const minutes = (colour: number, time: number) => toMinutes(time - (running === colour ? passed : 0));
        return {
          id: game.name,
          toMove: toMove === WHITE ? 'white' : 'black',
          white: minutes(WHITE, game.white_time),
          black: minutes(BLACK, game.black_time),
        };
      })
      .sort((a, b) => Number(a.id.slice(1)) - Number(b.id.slice(1)));
  }
}
