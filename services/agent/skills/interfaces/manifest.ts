// The list of layers that the interface workshop builds a page from.

export interface Entry {
  id: string;
  moduleId: string;
  type: string;
  layerRole: string;
  parentId: string;
  name: string;
  text: string;
  textMode: "text" | "image" | "none";
  /** In shares of the picture. */
  box: readonly [x: number, y: number, w: number, h: number];
  partFile: string;
  zIndex: number;
  wordartFile?: string;
  textColor?: string;
  textStroke?: string;
  textStrokeWidth?: number;
  textShadow?: boolean;
  textAlign?: string;
  textDirection?: string;
  fontWeight?: string;
  fontId?: string;
  supportsSubpage?: true;
  subpageTitle?: string;
  isCloseButton?: true;
}

export interface Manifest {
  theme?: Readonly<Record<string, string>>;
  cleanBackgroundFile?: string;
  panelFrameFile?: string;
  widgets: readonly Entry[];
}

/** A list without entries is as good as none. */
export const isManifest = (value: unknown): value is Manifest =>
  typeof value === "object" && value !== null && "widgets" in value && Array.isArray(value.widgets);
