/*
 * Handles picture events from the view. Install binds each event to a handler; the screenshot and
 * avatar handlers get file paths, which Take turns into bytes while removing the files.
 * Screenshots and icons then go through SaveAndShowAsync, which saves first and previews after,
 * whereas an avatar photo is joined from two layers and saved only once the user agrees. The icon
 * and avatar flows end by telling the view the outcome.
 */
using System.Net.Http;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Takes the view's screenshots, profile icons and avatar photos, shows them, and puts them into the album.</summary>
internal sealed class PhotoDesk : HostHandler
{
    private const string ShutterSound = MyResources.Root + "Sounds/SE/shutter.wav";

    private static PicturePreview Preview => Host.Get<PicturePreview>();

    public override void Install()
    {
        On("Screenshot", "Take", heard => ShowScreenshotAsync(heard));
        // A tap in the world only asks the view for a screenshot; the picture arrives later, when
        // the view raises the event bound above.
        On("World", "NotifyTapScreenshot", static _ => Host.Tell("Screenshot", "Take"));
        On("AvatarCamera", "Edit", heard => EditAsync(heard));
        On("ProfileImage", "Updated", static _ => NoteIconAsync());
        On("MyProfileIconShareView", "Open", _ => ShowIconAsync());
        On("Feedback", "Sound", heard => heard.Text("type") == "shutter" ? PlayShutterAsync() : Task.CompletedTask);
        On("Debug", "DebugScreenshot", static heard => App.Log.Info($"The picture is in {heard.Text("filePath")}."));
    }

    private static Task NoteIconAsync()
    {
        Host.Keep(static settings => settings.HasOwnIcon = true);
        return Host.RefreshProfileAsync();
    }

    /// <summary>Reads and deletes a picture file of the view. The path is empty if the view couldn't write it.</summary>
    private static byte[]? Take(string file)
    {
        // File.Exists is false for an empty path too, so both cases end in the notice and null.
        if (!File.Exists(file))
        {
            Host.Notify(Localizer.GetString(Label.HostAlbumNotSaved), Host.PictureFolder);
            return null;
        }
        var png = File.ReadAllBytes(file);
        File.Delete(file);
        return png;
    }

    private static async Task SaveAndShowAsync(string name, string titleLabel, byte[] png, bool offersMovie = false)
    {
        // Null means that nothing was saved, so no preview opens.
        if (await Album.TrySaveAsync(Album.OfUser.SaveAsync(Album.Dated(name), png)) is not { } file)
            return;
        var picture = ImageTexture.Decode(png);
        if (await Preview.ShowAsync(titleLabel, picture, file, offersMovie))
            Host.Tell("ShortsCamera", "ToggleUI", new { isEnabled = true });
        // The preview draws this texture until it is closed, so it must not be destroyed before
        // the await ends.
        picture.Destroy();
    }

    private async Task ShowScreenshotAsync(HostEvent heard)
    {
        if (Take(heard.Text("imagePath")) is not { } png)
            return;
        PlayShutterAsync().Forget();
        if (heard.Text("avatarShareMessage") is { Length: > 0 } message)
        {
            App.Input.Clipboard = message;
            Host.SayDone(Localizer.GetString(Label.CommonCopied));
        }
        await SaveAndShowAsync("Screenshot", Label.StreamingCameraPhoto, png, offersMovie: heard.Text("mediaId") != "0");
    }

    private async Task ShowIconAsync()
    {
        // FetchIconAsync reads IconUrl from the profile, so the refresh has to come first.
        await Host.RefreshProfileAsync();
        try
        {
            await SaveAndShowAsync("Icon", Label.HostEntryPortrait, await InsistAsync(FetchIconAsync, Lifetime));
        }
        catch (HttpRequestException error)
        {
            Host.Say(error);
        }
        Host.Tell("MyProfileIconShareView", "Closed");
    }

    private async Task<byte[]> FetchIconAsync()
    {
        var icon = await new NetworkImageRepository(new Core.HttpClient()).GetImageRawDataAsync(Host.Profile.CurrentValue!.IconUrl, Lifetime);
        // Turns a failed result into the exception type that ShowIconAsync catches and shows.
        return icon.Ok ? icon.Result : throw new HttpRequestException(icon.Error.Message);
    }

    private async Task EditAsync(HostEvent heard)
    {
        var isSaved = false;
        if (Take(heard.Text("texture1")) is { } avatar && Take(heard.Text("texture2")) is { } background)
        {
            var photo = Join(ImageTexture.Decode(background), ImageTexture.Decode(avatar));
            // A failed save asks again with the same photo; the loop ends when it is saved or the
            // user declines.
            while (!isSaved && await Preview.AskToKeepAsync(photo))
                isSaved = await Album.TrySaveAsync(Album.OfUser.SaveAsync(Album.Dated("Photo"), photo.Encode(ImageFormat.Png))) is not null;
            photo.Destroy();
        }
        if (isSaved)
            Host.SayDone(Localizer.GetString(Label.HostAlbumSaved));
        await App.Frame.Next(Lifetime);
        // Declining and a missing layer both lead to Retake.
        Host.Tell("AvatarCamera", isSaved ? "Finish" : "Retake");
    }

    /// <summary>Joins the two as the screen showed them: each is cropped to fill the photo.</summary>
    private static ImageTexture Join(ImageTexture background, ImageTexture avatar)
    {
        // Keeps the avatar's height and takes the screen's proportions: height 720 on a 1920 x
        // 1080 screen gives 720 * 1920 / 1080 = 1280 wide. Multiplying first avoids losing the
        // fraction in integer division.
        using var photo = new Collage(avatar.Height * App.Screen.Width / App.Screen.Height, avatar.Height);
        // The background comes first so that the avatar lies over it. Both textures are destroyed
        // here, so callers must not use them afterwards.
        foreach (var layer in (ImageTexture[])[background, avatar])
        {
            photo.Cover(layer);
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
