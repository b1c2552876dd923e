// The elements that tell users of their progress, as one chunk.
import './achievement-notifier.ts';
import './target-notifier.ts';
