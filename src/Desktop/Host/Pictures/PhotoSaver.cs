using System.Net.Http;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Puts the view's screenshots, profile icons and avatar photos into the album.</summary>
internal sealed class PhotoSaver : HostHandler
{
    private const string ShutterSound = MyResources.Root + "Sounds/SE/shutter.wav";

    private const float SecondsForPhoto = 6;

    private static PicturePreview Preview => Host.Get<PicturePreview>();

    public override void Install()
    {
        On("Screenshot", "Take", viewEvent => ShowScreenshotAsync(viewEvent));
        On("World", "NotifyTapScreenshot", static _ => Host.SendToView("Screenshot", "Take"));
        On("World", "SavePhoto", viewEvent => SaveWorldPhotoAsync(viewEvent));
        On("AvatarCamera", "Edit", viewEvent => EditAsync(viewEvent));
        On("ProfileImage", "Updated", _ => SaveIconAsync());
        // The message that it was saved is enough.
        On("MyProfileIconShareView", "Open", static _ => Host.SendToView("MyProfileIconShareView", "Closed"));
        On("Feedback", "Sound", viewEvent => viewEvent.Text("type") == "shutter" ? PlayShutterAsync() : Task.CompletedTask);
        On("Debug", "DebugScreenshot", static viewEvent => App.Log.Info($"The picture is in {viewEvent.Text("filePath")}."));
    }

    /// <summary>Reads and deletes a picture file of the view. The path is empty if the view couldn't write it.</summary>
    private static byte[]? ReadAndDelete(string file)
    {
        if (!File.Exists(file))
        {
            Host.ShowNotice(Localizer.GetString(Label.HostAlbumNotSaved), Host.PictureFolder);
            return null;
        }
        var png = File.ReadAllBytes(file);
        File.Delete(file);
        return png;
    }

    private static Task<string?> TrySaveAsync(string label, byte[] png) => Album.TrySaveAsync(Album.OfUser.SaveAsync(Album.Dated(label), png));

    private async Task ShowScreenshotAsync(HostEvent viewEvent)
    {
        if (ReadAndDelete(viewEvent.Text("imagePath")) is not { } png)
            return;
        PlayShutterAsync().Forget();
        if (viewEvent.Text("avatarShareMessage") is { Length: > 0 } message)
        {
            App.Input.Clipboard = message;
            Host.ShowDoneToast(Localizer.GetString(Label.CommonCopied));
        }
        if (await TrySaveAsync(Label.StreamingCameraPhoto, png) is null)
            return;
        var picture = ImageTexture.Decode(png);
        // Only the owner of a live has the shorts camera.
        var offersMovie = viewEvent.Text("mediaId") != "0" && !ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption);
        if (await Preview.ShowAsync(picture, offersMovie))
            Host.SendToView("ShortsCamera", "ToggleUI", new { isEnabled = true });
        picture.Destroy();
    }

    /// <summary>Shows no preview, since the photo hangs in the world, where the user is with others. They look at it before anything is said.</summary>
    private async Task SaveWorldPhotoAsync(HostEvent viewEvent)
    {
        if (ReadAndDelete(viewEvent.Text("imagePath")) is not { } png || await TrySaveAsync(Label.StreamingCameraPhoto, png) is null)
            return;
        await App.Frame.Delay(SecondsForPhoto, Lifetime, Clock.Real);
        // Without the button to its folder, which would stay long enough to go with the user through the next gate.
        Host.ShowDoneToast(Localizer.GetString(Label.HostAlbumSaved));
    }

    private async Task SaveIconAsync()
    {
        Host.ChangeSettings(static settings => settings.HasOwnIcon = true);
        await Host.RefreshProfileAsync();
        try
        {
            if (await TrySaveAsync(Label.HostEntryPortrait, await RetryAsync(FetchIconAsync, Lifetime)) is not null)
                Host.ShowDoneToast(Localizer.GetString(Label.HostPortraitSaved));
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    private async Task<byte[]> FetchIconAsync()
    {
        var icon = await new NetworkImageRepository(new Core.HttpClient()).GetImageRawDataAsync(Host.Profile.CurrentValue!.IconUrl, Lifetime);
        return icon.Ok ? icon.Result : throw new HttpRequestException(icon.Error.Message);
    }

    private async Task EditAsync(HostEvent viewEvent)
    {
        var isSaved = false;
        if (ReadAndDelete(viewEvent.Text("texture1")) is { } avatar && ReadAndDelete(viewEvent.Text("texture2")) is { } background)
        {
            var photo = Join(ImageTexture.Decode(background), ImageTexture.Decode(avatar));
            while (!isSaved && await Preview.AskToKeepAsync(photo))
                isSaved = await TrySaveAsync(Label.StreamingCameraPhoto, photo.Encode(ImageFormat.Png)) is not null;
            photo.Destroy();
        }
        if (isSaved)
            Album.ShowSavedToast();
        await App.Frame.Next(Lifetime);
        // Also after a saved photo: few people take only one, and the background would be gone.
        Host.SendToView("AvatarCamera", "Retake");
    }

    /// <summary>Joins background and avatar as the screen showed them: each is cropped to fill the photo.</summary>
    private static ImageTexture Join(ImageTexture background, ImageTexture avatar)
    {
        using var photo = new Collage(avatar.Height * App.Screen.Width / App.Screen.Height, avatar.Height);
        foreach (var layer in (ImageTexture[])[background, avatar])
        {
            photo.DrawCropped(layer);
            layer.Destroy();
        }
        return photo.Read();
    }

    private async Task PlayShutterAsync()
    {
        if (await MyResources.LoadAudioClipAsync(ShutterSound, MyResources.FixedUnLoader, Lifetime) is { } clip)
            Owner.GetOrAdd<AudioSource>().PlayOnce(clip);
    }
}
