import type { GuessedGames } from '../masters/guessed-games.ts';
import type { Tactics } from '../problems/tactics.ts';
import type { GameRecord } from '../xmpp/game.ts';
import { GameIndex } from './game-index.ts';
import { type ExplorerGame, mastersGames, onlineGames, readEngineGames, usersGames } from './games.ts';

/** Where the explorer's games come from. */
export class GameSources {
  private readonly _tactics: Tactics;
  private readonly _masters: GuessedGames;
  private readonly _finishedGames: () => readonly GameRecord[];
  private _database: Promise<GameIndex> | undefined;

  constructor(tactics: Tactics, masters: GuessedGames, finishedGames: () => readonly GameRecord[]) {
    this._tactics = tactics;
    this._masters = masters;
    this._finishedGames = finishedGames;
  }

  /** The games of masters and engines. The index is made at the first request. */
  get database(): Promise<GameIndex> {
    this._database ??= GameIndex.of([...mastersGames(this._masters), ...readEngineGames()]);
    return this._database;
  }

  /** The wanted games of the service's users. */
  ofUsers(isWanted: (game: ExplorerGame) => boolean): Promise<GameIndex> {
    const games = [...usersGames(this._tactics), ...onlineGames(this._finishedGames())];
    return GameIndex.of(games.filter(isWanted));
  }
}
