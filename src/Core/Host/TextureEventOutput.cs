/*
 * Describes host events that carry pictures and turns them into the name, action and param
 * dictionary that is sent. The Make methods only collect values and textures; nothing is encoded
 * or written until AsNativeEventCompatibleParameter is called with a folder. That method saves
 * each texture through SaveAsPng and puts the resulting path among the parameters under the
 * texture's key.
 */
using System.Globalization;

namespace Tesmira.Core;

/// <summary>An event with textures. They are written to files, and the event's parameters contain the paths.</summary>
public sealed record TextureEventOutput(
    string Name,
    string Action,
    IReadOnlyDictionary<string, object?> Param,
    IReadOnlyList<(string Key, Texture? Texture)> TextureParam
)
{
    /// <summary>
    /// Either texture may be null; its key is still sent, with an empty path.
    /// </summary>
    public static TextureEventOutput MakeAvatarCameraEdit(
        string backgroundResourceType,
        bool shouldFlipVertical,
        Texture? texture1,
        Texture? texture2
    ) =>
        new(
            "AvatarCamera",
            "Edit",
            new Dictionary<string, object?> { ["resource"] = backgroundResourceType, ["shouldFlipVertical"] = shouldFlipVertical },
            [("texture1", texture1), ("texture2", texture2)]
        );

    /// <summary>
    /// The id is sent as text, formatted independently of the device's language settings.
    /// </summary>
    public static TextureEventOutput MakeScreenshotTake(int mediaId, string shareMessage, bool shouldFlipVertical, Texture? texture) =>
        new(
            "Screenshot",
            "Take",
            new Dictionary<string, object?>
            {
                ["mediaId"] = mediaId.ToString(CultureInfo.InvariantCulture),
                ["avatarShareMessage"] = shareMessage,
                ["shouldFlipVertical"] = shouldFlipVertical,
            },
            [("imagePath", texture)]
        );

    /// <summary>A photo that a world has taken of the user, for them to keep.</summary>
    public static TextureEventOutput MakeWorldPhoto(Texture photo) =>
        new("World", "SavePhoto", new Dictionary<string, object?>(), [("imagePath", photo)]);

    public static TextureEventOutput MakeLiveResultsViewOpen(int mediaId, bool fromDirectLiveList, Texture? texture) =>
        new(
            "LiveResultsView",
            "Open",
            new Dictionary<string, object?>
            {
                ["mediaId"] = mediaId.ToString(CultureInfo.InvariantCulture),
                ["fromDirectLiveList"] = fromDirectLiveList,
            },
            [("imagePath", texture)]
        );

    /// <summary>The event as it is sent, with its textures written into the folder. One that can't be written has an empty path.</summary>
    public Dictionary<string, object?> AsNativeEventCompatibleParameter(string folder)
    {
        // Works on a copy, so the record's own Param stays as it was. The file name comes from the
        // key, so "imagePath" becomes imagePath.png, and a later event with the same key and
        // folder overwrites that file.
        var param = new Dictionary<string, object?>(Param);
        foreach (var (key, texture) in TextureParam)
            param[key] = SaveAsPng(texture, Path.Combine(folder, key + ".png"));
        return new Dictionary<string, object?>
        {
            ["name"] = Name,
            ["action"] = Action,
            ["param"] = param,
        };
    }

    private static string SaveAsPng(Texture? texture, string path)
    {
        if (texture == null)
            return "";
        // An ImageTexture is encoded directly, while a RenderTarget is first copied into a
        // temporary one. For other kinds of texture image stays null, and the path is empty.
        var image = texture as ImageTexture;
        if (texture is RenderTarget target)
            image = ImageTexture.CopyOf(target);
        try
        {
            if (image == null)
                return "";
            File.WriteAllBytes(path, image.Encode(ImageFormat.Png));
            return path;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A failed write costs the event its picture but does not stop it. Exceptions other
            // than these two kinds reach the caller.
            App.Log.Warning($"A picture for the host could not be written: {error.Message}");
            return "";
        }
        finally
        {
            // Destroys only the temporary copy, also when encoding or writing fails. A texture
            // that was passed in is left to its owner.
            if (image != texture && image != null)
                image.DestroyNow();
        }
    }
}
