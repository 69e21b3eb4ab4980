using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>A character that was put together from parts. It can take on another look that differs only in colours and sizes.</summary>
/// <param name="skinColor">Replaces the skin of every look if its <see cref="SkinColor.IsOverrideSkinColor"/> is set.</param>
public sealed class CharacterViewLoadContext(
    CharacterView characterView,
    IReadOnlyList<Part> parts,
    AssetBundleMemoryUnLoader unLoader,
    SkinColor? skinColor = null
) : ICharacterViewLoadContext
{
    private CharacterView? _characterView = characterView;

    /// <summary>A real null once somebody has destroyed the character, so that callers may test it with "is" and "?.".</summary>
    public CharacterView? CharacterView => _characterView != null ? _characterView : null;
    ICharacterView? ICharacterViewLoadContext.CharacterView => CharacterView;

    /// <summary>What the character wears.</summary>
    public IReadOnlyList<Part> Parts { get; private set; } = parts;

    /// <summary>Those of the parts that could not be loaded.</summary>
    public IReadOnlyList<Part> Missing { get; init; } = [];

    /// <summary>Whether <see cref="UpdateCharacterView"/> can show the look, so that nothing has to be built.</summary>
    public bool IsCompatibleParts(IReadOnlyList<Part> parts)
    {
        if (_characterView == null)
            return false;
        // Eyes, and clothes without a texture for each colour, change their colour in place: for these, another colour is no difference.
        var colors = Parts.Where(_characterView.CanRecolor).DistinctBy(part => part.Id).ToDictionary(part => part.Id, part => part.Texture);
        return Part.IsSameIdAndResource(
            Parts,
            [
                .. SkinColor
                    .Override(skinColor, parts)
                    .Select(part =>
                        colors.TryGetValue(part.Id, out var color) && _characterView.CanRecolor(part) ? part with { Texture = color } : part
                    ),
            ]
        );
    }

    public void UpdateCharacterView(IReadOnlyList<Part> parts)
    {
        Parts = SkinColor.Override(skinColor, parts);
        if (_characterView != null)
            _characterView.UpdateLook(Parts);
    }

    /// <summary>Destroys the character. Its assets stay in memory until this is disposed.</summary>
    public void ReleaseCharacterView()
    {
        if (_characterView != null)
            _characterView.Owner.Destroy();
        _characterView = null;
    }

    public void Dispose()
    {
        ReleaseCharacterView();
        unLoader.Dispose();
    }
}
