/*
 * Ties the life of a VRM character to the materials, textures and meshes read from its file.
 * Dispose destroys the view's owner first and those assets after it; the factory calls
 * DestroyAssets directly when loading fails.
 */
namespace Tesmira.Avatars;

/// <summary>A VRM character with all assets that were loaded from its file.</summary>
public sealed class VrmCharacterViewLoadContext : ICharacterViewLoadContext
{
    private readonly ModelFile _model;
    private HumanoidCharacterView? _characterView;

    internal VrmCharacterViewLoadContext(HumanoidCharacterView characterView, ModelFile model)
    {
        _characterView = characterView;
        _model = model;
    }

    /// <inheritdoc cref="CharacterViewLoadContext.CharacterView"/>
    public ICharacterView? CharacterView => _characterView != null ? _characterView : null;

    public void Dispose()
    {
        if (_characterView != null)
            _characterView.Owner.Destroy();
        // Clearing it makes CharacterView null from here on and keeps a second call from
        // destroying the owner again.
        _characterView = null;
        DestroyAssets(_model);
    }

    internal static void DestroyAssets(ModelFile model)
    {
        foreach (var asset in model.Materials.Concat<EngineObject>(model.Textures).Concat(model.Meshes))
            asset.Destroy();
    }
}
