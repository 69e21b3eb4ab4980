/*
 * Hands out an idle copy if there is one, and copies the image only when none is left.
 */
namespace Tesmira.Core;

/// <summary>Copies of an image that are used again and again.</summary>
public sealed class RawImagePool(TextureImage image, SceneObject parent)
{
    private readonly Stack<TextureImage> _idle = [];

    public TextureImage Rent()
    {
        var rented = _idle.TryPop(out var kept) ? kept : image.Copy(parent);
        rented.Owner.Active = true;
        return rented;
    }

    public void Return(TextureImage rented)
    {
        rented.Owner.Active = false;
        // A reused copy comes without a texture, so the renter must set one.
        rented.Texture = null;
        rented.Owner.SetParent(parent, Keep.Local);
        _idle.Push(rented);
    }
}
