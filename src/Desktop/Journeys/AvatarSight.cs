using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>
/// Whether a user sees an avatar, told by two pictures, one without it: whatever hides the avatar, a wall, a window or the edge, they are alike.
/// </summary>
internal static class AvatarSight
{
    /// <summary>As large as a thumb, in the units of a journey's points.</summary>
    private const float Thumb = 44;

    /// <summary>How much a pixel's colour changes at least when the avatar in it vanishes.</summary>
    private const int MinDifference = 24;

    /// <summary>Waits until the avatar covers more of the picture than a thumb.</summary>
    /// <param name="find">Throws an <see cref="InvalidOperationException"/> as long as there is none.</param>
    public static async Task WaitAsync(Journey journey, Func<AvatarModerator> find)
    {
        var deadline = new Deadline(30);
        while (true)
        {
            var avatar = await journey.UntilAsync(find);
            var thumbs = await CountPixelsAsync(avatar) / MathF.Pow(Journey.Length(Thumb), 2);
            if (thumbs > 1)
                return;
            if (deadline.HasPassed)
                throw new InvalidOperationException($"The avatar covers only {thumbs:0.00} of a thumb, at {avatar.Owner.Position}.");
            await App.Frame.Next();
        }
    }

    /// <summary>Counts the pixels that change while the avatar is away for a frame, and are then as before. So nothing else that moves counts.</summary>
    private static async Task<int> CountPixelsAsync(AvatarModerator avatar)
    {
        var before = await AppDriver.PictureAsync();
        var hidden = avatar.Owner.GetAllBelow<Renderer>().Where(static renderer => renderer.Enabled).ToArray();
        Array.ForEach(hidden, static renderer => renderer.Enabled = false);
        await App.Frame.Next();
        var without = await AppDriver.PictureAsync();
        foreach (var renderer in hidden.Where(static renderer => renderer != null))
            renderer.Enabled = true;
        await App.Frame.Next();
        var after = await AppDriver.PictureAsync();
        var count = 0;
        for (var i = 0; i < before.Pixels.Length; i += 4)
            if (Differ(before, without, i) && !Differ(before, after, i))
                count++;
        before.Destroy();
        without.Destroy();
        after.Destroy();
        return count;
    }

    private static bool Differ(ImageTexture one, ImageTexture other, int pixel) =>
        Difference(one.Pixels.Slice(pixel, 3), other.Pixels.Slice(pixel, 3)) > MinDifference;

    private static int Difference(ReadOnlySpan<byte> one, ReadOnlySpan<byte> other) =>
        Math.Abs(one[0] - other[0]) + Math.Abs(one[1] - other[1]) + Math.Abs(one[2] - other[2]);
}
