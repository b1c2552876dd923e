import { MDCSnackbar } from '@material/snackbar';

/** @material/snackbar 14.0.0 keeps the timer of a notice that is replaced while it opens, which closes a later one. */
export class Snackbar extends MDCSnackbar {
  override open(): void {
    this.foundation.destroy(); // it ends the timers and hides the text, so that a screen reader hears the new one
    super.open();
  }
}
