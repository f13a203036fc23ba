import { ApplicationRef, type ComponentRef, inject, Injectable } from '@angular/core';
import { showComponent } from '@kit/layers/show-component';
import { TutorialPlayerComponent } from './tutorial-player.component';

/** Keeps the one film that is playing. It goes on when its page is left. */
@Injectable({ providedIn: 'root' })
export class TutorialPlayer {
  private readonly app = inject(ApplicationRef);
  private player: ComponentRef<TutorialPlayerComponent> | null = null;

  play(videoUrl: string, title: string): void {
    this.closeAll();
    this.player = showComponent(this.app, TutorialPlayerComponent, { videoUrl, title });
    this.player.instance.close.subscribe(() => this.closeAll());
  }

  closeAll(): void {
    this.player?.destroy();
    this.player = null;
  }
}
