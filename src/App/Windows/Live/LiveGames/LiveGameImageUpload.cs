/*
 * Asks the server which photos of the owner and guests are missing, then shows a cover with
 * progress while they are taken and uploaded. RunAsync prepares the list and decides which
 * failures matter; UploadAllAsync holds the stage, photographs in sequence and lets the uploads
 * overlap. Cancelling, by the caller or on the cover, reaches the caller as an
 * OperationCanceledException, whereas other upload errors are logged and RunAsync returns
 * normally.
 */
namespace Tesmira.Features;

/// <summary>Before a web game that shows the players, photographs them and sends the server the photos that it lacks.</summary>
public sealed class LiveGameImageUpload(
    LiveService liveService,
    ImageUploadFlow uploads,
    TakePhoto takePhoto,
    NetworkImageRepository images,
    CollabHelperService collabHelperService,
    GiftManagerService giftManagerService,
    LoadingManager loadingManager
)
{
    private const float IconTimeoutSeconds = 3;

    /// <summary>A failed upload does not keep the game from starting; only the cover's cancel button does.</summary>
    public async Task RunAsync(LiveGameForPrepare game, LiveWindowLiveGameView view, CancellationToken cancellationToken)
    {
        if (game.Type == LiveGameType.VantorMulti || game.ImageTypes is not { Count: > 0 })
            return;
        // Joins both ways to cancel, so that every step below needs just one token.
        using var upload = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var cancelling = view.OnLiveGameImageUploadCanceled.Subscribe(_ => upload.Cancel());
        string[] players = [liveService.MediaOwnerPumloId.Value ?? "", .. liveService.CollabUsers.Select(static guest => guest.PumloId)];
        using var waiting = loadingManager.Hold();
        // Flattens to one entry per photo: two players who each lack two image types give four. No
        // answer counts as nothing missing.
        var missingPhotos = (await uploads.FetchLiveGameImageUploadUrlAsync(players, game.ImageTypes, upload.Token) ?? [])
            .SelectMany(static user => user.UploadUrls.Where(static url => url.RequireUpdate).Select(url => (user.PumloId, url)))
            .ToList();
        if (missingPhotos.Count == 0)
            return;
        var icon = (await Timeouts.AskAsync(cancel => images.GetImageAsync(game.IconUrl, cancel), IconTimeoutSeconds, upload.Token)).Result;
        // The cover takes over from the loading indicator here. The using declaration still
        // releases it on an early return or an exception.
        waiting.Dispose();
        view.ShowLiveGameImageUploadCover(icon);
        if (icon != null)
            icon.Destroy();
        try
        {
            await UploadAllAsync(missingPhotos, view.ChangeProgressForLiveGameImageUploadCover, upload.Token);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The players' photos were not sent: {error.Message}");
        }
        // A cancellation can coincide with an upload that merely reports failure or throws another
        // error. Without this check the game would start although the user cancelled.
        upload.Token.ThrowIfCancellationRequested();
    }

    /// <summary>Takes the photos one after another, and uploads each while the next is taken. Stops at the first failure.</summary>
    private async Task UploadAllAsync(
        List<(string User, LiveGameImageUploadUrl Url)> missingPhotos,
        Action<float> showProgress,
        CancellationToken cancel
    )
    {
        // Held until this method ends, thus also while the last uploads finish. CollabHelper and
        // GiftManager must exist by now.
        using var stageLock = await collabHelperService.CollabHelper!.LockAsync(cancel);
        var gifts = giftManagerService.GiftManager!;
        // Progress of each photo from 0 to 1; the cover shows the average. With four photos, one
        // sent and one half sent, that is 1.5 / 4 = 0.375.
        var done = new float[missingPhotos.Count];
        var remaining = missingPhotos.Count;
        var hasFailed = false;
        gifts.EscapeGift();
        try
        {
            // The photo is awaited before SendAsync is called, but SendAsync itself isn't, so the
            // next photo starts during the upload. A failure noticed while a photo is being taken
            // stops the loop after that one.
            for (var index = 0; index < missingPhotos.Count && !hasFailed; index++)
                SendAsync(index, await PhotographAsync(missingPhotos[index].User, missingPhotos[index].Url.ImageType, cancel)).Forget();
            // The loop ends with uploads still under way. A failure ends this wait early, without
            // waiting for the others.
            await App.Frame.Until(() => hasFailed || remaining == 0, cancel);
        }
        finally
        {
            // Undoes EscapeGift also after a failure or cancellation.
            gifts.RestoreGift();
        }

        async Task SendAsync(int index, LiveGameImage? image)
        {
            IProgress<float> progress = new ImmediateProgress<float>(part =>
            {
                done[index] = part;
                showProgress(done.Average());
            });
            // No image means the player has left, which counts as done and not as a failure.
            if (image is not null && !await uploads.UploadLiveGameImageAsync(image, missingPhotos[index].Url.Url, progress, cancel))
                hasFailed = true;
            progress.Report(1);
            remaining--;
        }
    }

    /// <summary>Null for somebody who has left.</summary>
    private async Task<LiveGameImage?> PhotographAsync(string user, int imageType, CancellationToken cancel)
    {
        var photo = IsInLive(user) ? await takePhoto.TakeForLiveGame(user, imageType, cancel) : null;
        if (photo == null)
            return null;
        var png = photo.Encode(ImageFormat.Png);
        photo.Destroy();
        // Checked again because the player may have left while the photo was taken.
        return IsInLive(user) ? new LiveGameImage("file.png", imageType, png) : null;
    }

    private bool IsInLive(string user) => user == liveService.MediaOwnerPumloId.Value || liveService.IsIncludeInCollabUsers(user);
}
