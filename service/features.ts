/*
 * Creates the features of the service once, connects them, and then turns them into answers to
 * messages, screens and HTTP routes. `startFeatures` must come first: the other functions only
 * pick from the object that it returns, so all of them work on the same instances. The features
 * are created in the order in which their constructors need each other. Where two need each other,
 * one gets a callback that names a constant from further down. Such a callback may only run once
 * that constant has its value, and would throw before.
 */
import { atOnce } from '../src/foundation/util/slices.ts';
import { changeAnswers, changeRoutes } from './accounts/account-changes.ts';
import { accountRoutes } from './accounts/account-requests.ts';
import { Accounts } from './accounts/accounts.ts';
import { Mailer } from './accounts/mailer.ts';
import { Permits } from './accounts/permits.ts';
import { passing, type Session, Sessions } from './accounts/sessions.ts';
import { achievementRoutes } from './achievements/achievement-pages.ts';
import { Achievements, earnedByDay } from './achievements/achievements.ts';
import { ActiveDays, streakAnswers } from './achievements/active-days.ts';
import { deedsOf } from './achievements/deeds.ts';
import type { AnswersTo } from './answers.ts';
import type { AppMessages, Push } from './app-messages.ts';
import { startBooks } from './books/book-service.ts';
import { Comments } from './comments/comments.ts';
import { endgameAnswers } from './endgames/endgame-answers.ts';
import { type Endgame, Endgames } from './endgames/endgames.ts';
import { Engines } from './engine/engine.ts';
import { explorerAnswers, openingRoutes } from './explorer/explorer-answers.ts';
import { GameSources } from './explorer/game-sources.ts';
import type { Faults } from './faults.ts';
import { loadData } from './load-data.ts';
import { Attempts } from './masters/attempts.ts';
import { GuessedGames } from './masters/guessed-games.ts';
import { guessingAnswers } from './masters/guessing-answers.ts';
import type { MasterGame } from './masters/master-games.ts';
import type { Connections } from './net/connections.ts';
import type { Route } from './net/http.ts';
import { figureAnswers } from './openings/figure-answers.ts';
import { openingAnswers } from './openings/opening-answers.ts';
import { announceChanges } from './openings/repertoire-news.ts';
import { Repertoires, type UserRepertoires } from './openings/repertoires.ts';
import { addSamples } from './openings/samples.ts';
import { blog } from './pages/blog.ts';
import { gamePages } from './pages/game-pages.ts';
import { manualRoutes } from './pages/manual.ts';
import { findScreenIn, type ScreenFinder, siteRoutes } from './pages/site-screens.ts';
import { loopAnswers } from './problems/loops.ts';
import { maySeeIn } from './problems/may-see.ts';
import { missedOnline } from './problems/missed-online.ts';
import { historyAnswers } from './problems/problem-history.ts';
import { problemAnswers } from './problems/problem-requests.ts';
import { ProblemSets } from './problems/problem-sets.ts';
import { Solvers } from './problems/solvers.ts';
import { sourceAnswers } from './problems/source-games.ts';
import type { Tactic } from './problems/tactic.ts';
import { tacticAnswers } from './problems/tactic-answers.ts';
import { Tactics } from './problems/tactics.ts';
import { usernameAnswers } from './problems/username-answers.ts';
import { parentAnswers } from './settings/parents.ts';
import { preferenceAnswers } from './settings/preference-answers.ts';
import { Preferences } from './settings/preferences.ts';
import { Students } from './settings/students.ts';
import { statisticsPages } from './stats/pages.ts';
import { Rankings } from './stats/rankings.ts';
import { Statistics } from './stats/statistics.ts';
import type { Store } from './storage/store.ts';
import { Tags } from './tags/tags.ts';
import { unsupportedAnswers, unsupportedRoutes } from './unsupported.ts';
import { waitingFor } from './waiting.ts';
import { playerAnswers } from './xmpp/people/player-answers.ts';
import { startPlaying } from './xmpp/playing-service.ts';

/**
 * Everything may be left out. The lists are handed to their features as they are, undefined
 * included, while `mail` and `trustsNewUsers` get their defaults in `startFeatures`.
 */
export interface FeatureOptions {
  /** Problems in place of the data file's. */
  tactics?: readonly Tactic[];
  endgames?: readonly Endgame[];
  /** Games in place of the data file's. */
  masterGames?: readonly MasterGame[];
  /** Whether to start a chess engine in advance. The engines then also play online, and analyse rated games. */
  warmEngine?: boolean;
  /** Takes the place of real mail. By default, links are printed. */
  mail?(about: string, link: string): void;
  /** Whether new users can log in at once. By default, they must first open a link from a mail. */
  trustsNewUsers?: boolean;
}

/** What the features need from the server. */
export interface Ground {
  store: Store;
  faults: Faults;
  /**
   * Used to push messages to a user, and to end the connections of a session that is over.
   */
  connections: Connections;
  /** The service's address. Only known once it listens. */
  url(): string;
}

/**
 * Derived from the returned object, so a feature that is added there is at once known to the
 * functions below.
 */
export type Features = ReturnType<typeof startFeatures>;

/** Creates all features of the service. */
export function startFeatures(options: FeatureOptions, { store, faults, connections, url }: Ground) {
  const { mail = (about, link) => console.log(`${about}: ${link}`) } = options;
  // Addressed by the user's id, not by a session.
  const push: Push = (user, name, data) => connections.push(passing(user.id), name, data);
  // Only says that something has changed, and carries no data. What is waiting is told by the
  // answer to "get-waiting".
  const changed = (userId: number) => connections.push(passing(userId), 'waiting-changed', {});
  const accounts = new Accounts(store);
  // Runs when a session ends, and names `playing` and `solvers`, which are created further down.
  // No session may end before `startPlaying` has returned.
  const sessions = new Sessions(store, accounts.devices, (session, next) => {
    connections.end(session);
    playing.end(session, next);
    solvers.forget(session, next);
  });
  const permits = new Permits(store);
  // Asks for the address at each mail, not here, because it isn't known before the service
  // listens. The mailer itself only deals in paths.
  const mailer = new Mailer(store, accounts.devices, permits, (about, path) => mail(about, url() + path));
  const preferences = new Preferences(push);
  const students = new Students(store, accounts, preferences, changed);
  const { trustsNewUsers = false } = options;
  // This group and `problems` are spread into the result, so their names must not clash with each
  // other or with the features added later.
  const people = { accounts, sessions, permits, mailer, trustsNewUsers, preferences, students };

  const engines = new Engines(sessions);
  // `guessedGames`, `comments`, `tags` and the answers about guessing share these attempts. A
  // second instance would split what they know.
  const guessing = new Attempts(store);
  const guessedGames = new GuessedGames(store, guessing, options.masterGames);
  // Shared by the solvers and by online play, so it has to exist before both.
  const rankings = new Rankings(store);
  const solvers = new Solvers(store, sessions, rankings);
  const tactics = new Tactics(store, options.tactics);
  const books = startBooks({ store, accounts, students, tactics, guessedGames, engines, changed });
  // Goes from a problem to its book, and from there to the authors. Without a book, `authorsOf` is
  // asked about undefined.
  const authorsOf = (problemId: string) => books.authorsOf(tactics.find(problemId)?.book?.bookId);
  const maySee = maySeeIn({ tactics, accounts, books });
  // A problem that is unknown or in no book is looked up as book 0.
  const isDeleted = (problemId: number) => books.isDeleted(tactics.find(problemId)?.book?.bookId ?? 0);
  const comments = new Comments(store, accounts, guessing, authorsOf, maySee, changed);
  // Asks again at each call, so tactics that `keepMissed` has added in the meantime are taken into
  // account.
  const hasOwnGames = ({ userId }: Session) => tactics.countOwn(accounts.byId(userId)?.username) > 0;
  // `setsOf` is handed over without its object, so it must work without `this`.
  const sets = new ProblemSets(solvers, hasOwnGames, books.setsOf);
  const endgames = new Endgames(store, options.endgames);
  const achievements = new Achievements(accounts, push);
  const activeDays = new ActiveDays(store, {
    solvers,
    // Joins the deeds of all kinds into one list and drops the first part of each pair: [[a, [1,
    // 2]], [b, [3]]] becomes [1, 2, 3]. A user without an account has no past. `finishedGames` and
    // `repertoires` only get their values below.
    pastOf(userId) {
      const user = accounts.byId(userId);
      return user ? deedsOf(user, { solvers, finishedGames, guessing, repertoires }).flatMap(([, deeds]) => deeds) : [];
    },
    // Reads `activeDays` itself, so the constructor must not call this. The streak is only pushed
    // if the account exists, but the achievements are announced in either case.
    begun(userId, day) {
      const user = accounts.byId(userId);
      if (user) push(user, 'global-streak-update', activeDays.streakOf(userId));
      achievements.announce(userId, earnedByDay(day, activeDays.of(userId)));
    },
  });
  const tags = new Tags(store, tactics, guessing, books.games, maySee);
  // The store is in this group because `featureAnswers` takes it from the features, and no other
  // part of the result brings it along.
  const problems = {
    tactics,
    endgames,
    solvers,
    sets,
    comments,
    achievements,
    activeDays,
    tags,
    maySee,
    isDeleted,
    store,
  };

  // Comes after everything that it is given, but before `repertoires` and `gameSources`. The
  // callbacks of the sessions and of the active days depend on its result.
  const playing = startPlaying({
    accounts,
    sessions,
    store,
    rankings,
    faults,
    push,
    changed,
    // Playing counts as activity on that day, as solving does. Nobody waits for the result of
    // `note`.
    played: (userId, at) => void activeDays.note(userId, at),
    // Leaves out tactics that are already there, so `foundTactics` counts the new ones: of three
    // missed with one known, it is 2. `userGamesAdded` is no difference but the user's count after
    // the adding, so it must be taken last.
    keepMissed(user, record, analysis) {
      const missed = missedOnline(user, record, analysis).filter((tactic) => !tactics.has(tactic));
      for (const tactic of missed) tactics.add(tactic);
      return { foundTactics: missed.length, userGamesAdded: tactics.countOwn(user.username) };
    },
    engines: options.warmEngine ? engines.pool : undefined,
  });
  // Only the account named "demo" gets samples; the repertoires of others stay as they are.
  // `addSamples` runs first, because the notes are made from what it returns.
  const fillRepertoires = (userId: number, own: UserRepertoires) => {
    if (accounts.byId(userId)?.username === 'demo') atOnce(comments.addOpeningNotes(userId, addSamples(own), true));
  };
  const repertoires = new Repertoires(store, fillRepertoires, changed);

  // From here on, the callback `pastOf` can read the finished games.
  const { finishedGames, keep } = playing;
  const gameSources = new GameSources(tactics, guessedGames, finishedGames);
  // Like `keep`, this is called without the object that it comes from, so it must not need `this`.
  const { booksOf } = books;
  // Named first because `Statistics` takes all of it. What is only added in the next line, such as
  // `books` and `engines`, is not given to the statistics this way.
  const past = { ...people, ...problems, rankings, guessing, guessedGames, repertoires, finishedGames, keep, booksOf };
  return { ...past, engines, books, playing, gameSources, statistics: new Statistics(past), push };
}

/** The answers to all messages of the app. */
export function featureAnswers(features: Features): AnswersTo<AppMessages> {
  const { accounts, preferences, students, store, solvers, rankings, comments, sets, engines } = features;
  const { books, playing, repertoires, gameSources, guessedGames, guessing, activeDays } = features;
  // Of two answers with the same name, the later one counts. `unsupportedAnswers` comes last, so a
  // message that gets a real answer must be removed there. The whole table passes through
  // `announceChanges`, and an answer added outside would bypass it.
  return announceChanges(store, {
    ...changeAnswers(features),
    ...preferenceAnswers(features),
    ...parentAnswers(accounts, preferences),
    ...students.answers(),
    ...comments.answers(),
    ...features.tags.answers(),
    ...sets.answers(),
    ...tacticAnswers(features, accounts),
    ...books.answers({ sets, repertoires }),
    ...endgameAnswers(features),
    ...problemAnswers(features),
    ...loopAnswers(features),
    ...historyAnswers(features),
    ...sourceAnswers(features),
    ...streakAnswers(solvers, activeDays),
    ...usernameAnswers(accounts, rankings),
    ...features.statistics.answers(),
    'get-waiting': ({ session }) => ({ waiting: waitingFor(session.userId, features) }),
    ...playerAnswers(accounts, store),
    ...playing.answers,
    ...openingAnswers(repertoires, store, comments, activeDays),
    ...figureAnswers({ repertoires, accounts, engines, games: gameSources, store }),
    ...explorerAnswers(gameSources),
    ...guessingAnswers(guessedGames, guessing, books.games, activeDays),
    ...unsupportedAnswers,
  });
}

/** Returns the data with which the app starts for a session. */
const startOfIn =
  ({ accounts, sets }: Features, url: () => string) =>
  (session: Session) =>
    loadData(session, accounts.byId(session.userId), sets, url());

/** The screens of the web site. */
export function siteScreens(features: Features, url: () => string): ScreenFinder {
  // The address goes on as a function, and is asked for when a session's data is loaded.
  // "chess-motifs" takes its tag type from the first part that it is given, and shows "tactics" if
  // there is none.
  const { accounts, statistics, books } = features;
  return findScreenIn({
    ...statisticsPages(accounts, statistics),
    ...books.pages(startOfIn(features, url)),
    blog,
    'chess-motifs': ([type = 'tactics']) => ({ tag: 'ov-motifs-new', attributes: { 'tag-types': type } }),
  });
}

/** The answers to HTTP requests, by method and path. */
export function featureRoutes(features: Features, url: () => string, screens: ScreenFinder): Record<string, Route> {
  // In the table below, a later route replaces an earlier one with the same method and path. So
  // `unsupportedRoutes` would win over the features' routes, but not over the one written out
  // after it.
  const { preferences, sessions, books, tactics, guessedGames, playing } = features;
  // The same function as for the pages of books, so both start with the same data.
  const startOf = startOfIn(features, url);
  return {
    ...accountRoutes(features),
    ...changeRoutes(features, (user) => preferences.announce(user, 'user_email')),
    ...achievementRoutes(features),
    ...siteRoutes(screens),
    ...gamePages(tactics, guessedGames, playing.finishedGames),
    ...openingRoutes,
    ...books.routes,
    ...manualRoutes,
    ...unsupportedRoutes,
    'POST /api/get_mobile_load_data': (call) => {
      // The answer has the sid that `open` returns, not the one of the call, and gives it twice:
      // beside the data and within.
      const { sid, session } = sessions.open(call.sid, call.languages);
      return { sid, data: { sid, ...startOf(session), waiting: waitingFor(session.userId, features) } };
    },
  };
}
