// The panels that a problem screen needs only after a result: one chunk.
import '../../ui/controls/collapsible.ts';
import './problem-history.ts';
import './problem-info.ts';
import './problem-mistakes.ts';
import './problem-session.ts';
import './set-changer.ts';
import './star-voting.ts';
