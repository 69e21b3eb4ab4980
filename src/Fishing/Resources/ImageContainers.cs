namespace Tesmira.Fishing;

/// <summary>A component of which the scene has one: a second takes the place of the first.</summary>
public abstract class SceneContainer<T> : Component
    where T : SceneContainer<T>
{
    public static T? Instance => App.Scene.Get<T>();

    protected override void OnCreate()
    {
        foreach (var other in App.Scene.GetAll<T>())
            if (other != this)
                other.Owner.Destroy();
    }
}

/// <summary>Hands out authored sprites by index; an index out of range gives the nearest.</summary>
public abstract class ImageContainerBase<T> : SceneContainer<T>
    where T : ImageContainerBase<T>
{
    [Authored]
    private readonly Sprite[] _sprites = [];

    public virtual Sprite? GetSprite(int index) => _sprites.Nearest(index);
}

public abstract class ImageContainerArrayBase<T> : SceneContainer<T>
    where T : ImageContainerArrayBase<T>
{
    [Authored]
    private readonly SpriteArray[] _spritesArray = [];

    /// <param name="allowNull">An index beyond the end gives null in place of the last sprite.</param>
    public virtual Sprite? GetSprite(int arrayIndex, int spriteIndex, bool allowNull)
    {
        var sprites = _spritesArray.Nearest(arrayIndex)?.Sprites ?? [];
        return allowNull && (arrayIndex >= _spritesArray.Length || spriteIndex >= sprites.Length) ? null : sprites.Nearest(spriteIndex);
    }
}

public sealed class SpriteArray
{
    [Authored]
    public Sprite[] Sprites { get; private set; } = [];
}

public sealed class RodReelIconContainer : ImageContainerBase<RodReelIconContainer>;
