/*
 * Uploads photos of an item in two stages. PrepareAsync requests the upload addresses and takes
 * the photos, skipping whichever it already has, and can run ahead as a preview.
 * SendThumbnailAsync calls it again, sends the photos one after another and then reports the end
 * of the upload. Addresses serve for one attempt, while photos are kept for the next one.
 */
namespace Tesmira.DevTools;

/// <summary>Photographs a saved item in each colour and uploads the photos: one as its closet icon, and each as a gacha icon.</summary>
/// <remarks>Each step returns what went wrong, or null. After a failure, Send repeats only the steps that it must.</remarks>
public sealed class CreatorThumbnailSendUI(
    SceneObject parent,
    PartsSet item,
    CancellationToken closed,
    AvatarRepository avatarRepository,
    ClosetIconPhotoService photoService
)
{
    private readonly SceneObject _progress = parent.AddPiece("Progress", "UploadProgress");
    private readonly SceneObject _thumbnailLayout = parent.AddGrid(columns: 4, cellHeight: 80, "Thumbnails");
    /// <summary>
    /// The first photo of each colour. Filled once and kept after a failed upload, so a retry
    /// doesn't photograph again.
    /// </summary>
    private readonly List<ImageTexture> _textures = [];
    private IReadOnlyList<string>? _uploadUrls;

    /// <summary>
    /// One upload for each colour and one for the closet icon: three colours make four.
    /// </summary>
    private int UploadCount => item.ClosetColors.Count + 1;

    public async Task<string?> PrepareAsync()
    {
        ShowProgress(0);
        if (_uploadUrls is null)
        {
            var response = await avatarRepository.StartUploadCreatorItemThumbnailAsync(item.Id, UploadCount, closed);
            if (!response.Ok || response.Result.UploadUrls.Count != UploadCount)
                return $"アップロードの開始に失敗 {response.Error.Message}";
            _uploadUrls = response.Result.UploadUrls;
        }
        // Null means ready, both after new photos and when earlier ones are reused.
        return _textures is [] ? await MakeThumbnailAndPreviewAsync() : null;
    }

    public async Task<string?> SendThumbnailAsync()
    {
        if (await PrepareAsync() is { } failure)
            return failure;

        using var saving = App.UnsavedWork.HoldSaving();
        // Addresses expire, so another try requests new ones.
        var urls = _uploadUrls!;
        _uploadUrls = null;
        using var sequencer = new ImageUploadSequencer(avatarRepository);
        // The bar shows the mean over all uploads: parts of 1, 1, 0 and 0 fill half of it.
        using var progress = sequencer.ProgressObservable.Subscribe(parts => ShowProgress(parts.Values.Sum() / UploadCount));
        // The first photo goes out twice, as closet icon and as its colour's own icon. Photos A, B
        // and C are sent as A, A, B, C to addresses 0 to 3, with upload numbers 1 to 4.
        foreach (var (index, photo) in _textures.Prepend(_textures[0]).Index())
        {
            await sequencer.WaitForUpload(closed);
            sequencer.RegisterImageUploadObject(new AvatarImageUploadObject(index + 1, urls[index], photo.Encode(ImageFormat.Png)));
        }
        if (!await sequencer.WaitForUploadComplete(closed))
            return "アップロード失敗";
        var end = await avatarRepository.EndUploadCreatorItemThumbnailAsync(item.Id, UploadCount, closed);
        return end.Ok ? null : $"アップロードの完了に失敗 {end.Error.Message}";
    }

    private void ShowProgress(float part)
    {
        if (_progress != null)
            _progress.Find("Fill")!.Rect.AnchorMax = new Vector2(part, 1);
    }

    private async Task<string?> MakeThumbnailAndPreviewAsync()
    {
        try
        {
            // No result at all is treated like an empty one and ends in the message that the item
            // can't be photographed.
            foreach (
                var (colorId, photos) in await photoService.TakeClosetIconAsync(item, ClosetIconPhotoService.GetAllSelectColor(item), closed) ?? []
            )
            {
                _textures.Add(photos[0]);
                _thumbnailLayout.AddPicture("Thumbnail" + colorId, 80).ShowFitted(photos[0]);
                // The photos live as long as the layout that shows them, so they remain usable for
                // further attempts until it is destroyed.
                _thumbnailLayout.Destroyed.Subscribe(_ => photos.ForEach(static photo => photo.Destroy()));
                ScreenshotDebugUI.SetTexture(photos[0]);
            }
            return _textures is [] ? "このアイテムは撮影できません" : null;
        }
        catch (Exception error) when (error is InvalidDataException or InvalidPartException)
        {
            // Only these two kinds of error become a message; others, such as a cancellation, go
            // on to the caller.
            return $"撮影に失敗 {error.Message}";
        }
    }
}
