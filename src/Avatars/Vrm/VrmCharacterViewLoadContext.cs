namespace Tesmira.Avatars;

/// <summary>A VRM character with all that its file brought into memory.</summary>
public sealed class VrmCharacterViewLoadContext : ICharacterViewLoadContext
{
    private readonly ModelFile _model;
    private HumanoidCharacterView? _characterView;

    internal VrmCharacterViewLoadContext(HumanoidCharacterView characterView, ModelFile model) => (_characterView, _model) = (characterView, model);

    public ICharacterView? CharacterView => _characterView != null ? _characterView : null;

    public void Dispose()
    {
        if (_characterView != null)
            _characterView.Owner.Destroy();
        _characterView = null;
        foreach (var asset in _model.Materials.Concat<EngineObject>(_model.Textures).Concat(_model.Meshes))
            asset.Destroy();
    }
}
