import type { GuessedGames } from '../masters/guessed-games.ts';
import type { Tactics } from '../problems/tactics.ts';
import type { FinishedGames } from '../xmpp/games/finished-games.ts';
import type { GameRecord } from '../xmpp/games/game.ts';
import { GameIndex } from './game-index.ts';
import { type ExplorerGame, mastersGames, onlineGames, readEngineGames, usersGames } from './games.ts';

/** Where the explorer's games come from. */
export class GameSources {
  private readonly _tactics: Tactics;
  private readonly _masters: GuessedGames;
  private readonly _finishedGames: FinishedGames;
  /** The games that users have brought along. They are only read at the start of the service. */
  private _imported: readonly ExplorerGame[] | undefined;
  private _database: Promise<GameIndex> | undefined;

  constructor(tactics: Tactics, masters: GuessedGames, finishedGames: FinishedGames) {
    this._tactics = tactics;
    this._masters = masters;
    this._finishedGames = finishedGames;
  }

  /** The games of masters and engines. The index is made at the first request. */
  get database(): Promise<GameIndex> {
    this._database ??= GameIndex.of([...mastersGames(this._masters), ...readEngineGames()]);
    return this._database;
  }

  /**
   * The wanted games of the service's users, or of the one who is named. The index only has the given positions, by their
   * keys. With all positions of all users, it would need too much memory.
   */
  ofUsers(
    isWanted: (game: ExplorerGame) => boolean,
    positions: Iterable<string>,
    username?: string,
  ): Promise<GameIndex> {
    this._imported ??= usersGames(this._tactics);
    const records = this._finishedGames.readAll(username);
    return GameIndex.of(withOnlineGames(this._imported, records), isWanted, new Set(positions));
  }
}

/** Describes the games played online one by one, because there may be very many. */
function* withOnlineGames(imported: readonly ExplorerGame[], records: Iterable<GameRecord>): Generator<ExplorerGame> {
  yield* imported;
  for (const record of records) yield* onlineGames([record]);
}
