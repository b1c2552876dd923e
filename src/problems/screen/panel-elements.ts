// The panels that a problem screen needs only after a result: one chunk.
import '../../ui/controls/collapsible.ts';
import '../panels/problem-history.ts';
import '../panels/problem-info.ts';
import '../panels/problem-mistakes.ts';
import '../panels/problem-session.ts';
import '../panels/set-changer.ts';
import '../panels/star-voting.ts';
