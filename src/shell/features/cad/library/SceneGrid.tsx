import type { CadScene } from '../../../../protocol/cadModels.ts';
import { useShell } from '../../../core/useShell.ts';
import { MediaGrid, MediaTile, Thumbnail } from '../../files/MediaGrid.tsx';
import { pictureAddress, sceneName, type Listing } from './rules.ts';
import { showScenePreview } from './showScenePreview.ts';

interface SceneGridProps {
  scenes: CadScene[];
  listing: Listing;
}

/** Saved scenes to open. */
export function SceneGrid({ scenes, listing }: SceneGridProps) {
  const { dialogs, storage } = useShell();
  const server = storage.data.credentials.hostname;
  return (
    <MediaGrid kind="photos">
      {scenes.map((scene) => (
        <MediaTile
          key={scene._id}
          name={sceneName(scene)}
          picture={<Thumbnail file={scene} address={pictureAddress(server, scene._id)} />}
          onOpen={() =>
            showScenePreview(dialogs, scene, listing.scenes, { callReference: false, model: listing.models })
          }
        />
      ))}
    </MediaGrid>
  );
}
