namespace Tesmira.Features;

/// <summary>The colour that was chosen for a worn item.</summary>
/// <param name="PartsSetId">The item, or -1 when the colour is for whatever is worn of the category.</param>
public readonly record struct SelectedTexture(PartsSetCategory Category, SelectColor Texture, int PartsSetId = -1);
