import { ApplicationRef, type ComponentRef, createComponent, inject, Injectable } from '@angular/core';
import { TutorialPlayerComponent } from './tutorial-player.component';

/** Keeps the one film that is playing. It goes on when its page is left. */
@Injectable({ providedIn: 'root' })
export class TutorialPlayer {
  private readonly app = inject(ApplicationRef);
  private player: ComponentRef<TutorialPlayerComponent> | null = null;

  play(videoUrl: string, title: string): void {
    this.closeAll();
    this.player = createComponent(TutorialPlayerComponent, { environmentInjector: this.app.injector });
    this.player.setInput('videoUrl', videoUrl);
    this.player.setInput('title', title);
    this.player.instance.close.subscribe(() => this.closeAll());
    this.app.attachView(this.player.hostView);
  }

  closeAll(): void {
    this.player?.destroy();
    this.player = null;
  }
}
