// The elements that tell the user what he has reached: one chunk.
import './achievement-notifier.ts';
import './target-notifier.ts';
