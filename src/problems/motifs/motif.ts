/** A motif or a folder of motifs, as the tables write it. The name is also the key of its lesson. */
export interface Motif {
  readonly name: string;
  /** The service's tag category. */
  readonly id?: number;
  /** The explorer leaves it out. */
  readonly isDisabled?: true;
  /** Only groups other motifs, and is no motif itself. */
  readonly isGroup?: true;
  readonly children?: readonly Motif[];
}
