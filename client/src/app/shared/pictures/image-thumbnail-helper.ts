/**
 * The ways to fit a picture into a box: "zoom" fills it and cuts what overflows, "center" fits inside, "resize" does so
 * without enlarging.
 */
export type ThumbnailMode = 'zoom' | 'center' | 'resize';

export interface Thumbnail {
  /** The picture as a JPEG in a data address. */
  url: string;
  width: number;
  height: number;
}

interface Size {
  width: number;
  height: number;
}

const pictureFile = /^data:image\/(jpeg|gif|bmp|png);base64,/;

/** The place and size at which the picture is drawn, so that it lies in the middle of the box. */
export function placePicture(box: Size, picture: Size, mode: ThumbnailMode) {
  const scales = [box.width / picture.width, box.height / picture.height];
  const scale = {
    zoom: Math.max(...scales),
    center: Math.min(...scales),
    resize: Math.min(1, ...scales),
  }[mode];
  const [width, height] = [picture.width * scale, picture.height * scale];
  return { x: (box.width - width) / 2, y: (box.height - height) / 2, width, height };
}

/** Makes pictures small and gives them one format before they leave the device, whatever a camera or file holds. */
export class ImageThumbnailHelper {
  /** Makes the small picture; null for a file that is no picture or can't be drawn. */
  static async getThumbnail(
    dataUrl: string,
    width: number,
    height: number,
    mode: ThumbnailMode,
  ): Promise<Thumbnail | null> {
    if (!pictureFile.test(dataUrl)) return null;
    const picture = new Image();
    picture.src = dataUrl;
    try {
      await picture.decode();
    } catch {
      return null; // The file is named like a picture, but damaged.
    }
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
    const place = placePicture({ width, height }, picture, mode);
    context.drawImage(picture, place.x, place.y, place.width, place.height);
    return { url: canvas.toDataURL('image/jpeg', 1), width, height };
  }
}
