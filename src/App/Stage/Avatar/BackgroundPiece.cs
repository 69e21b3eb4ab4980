/*
 * Holds one scene object, made from the last listed part whose slot matches. ShowAsync loads the
 * new template before it calls TakeDown, so a failed or cancelled load leaves the old object on
 * show. The unloader is kept beside the object and disposed with it.
 */
namespace Tesmira.Features;

/// <summary>The object that stands for a worn background or floor.</summary>
internal sealed class BackgroundPiece(string slot)
{
    private const string Folder = MyResources.Root + "Prefabs/Background/";

    private SceneObject? _shown;
    private AssetBundleMemoryUnLoader? _unLoader;

    /// <summary>What is on show, or null.</summary>
    public Part? Part { get; private set; }

    /// <summary>Shows what of the parts belongs here. The old object stays until the new one is there.</summary>
    public async Task ShowAsync(IReadOnlyList<Part> parts, SceneObject place, CancellationToken cancellationToken)
    {
        var next = parts.LastOrDefault(part => part.Slot == slot);
        if (next == null)
            TakeDown();
        // Create applies the tint, so a change of Color1 alone loads the part again.
        if (next == null || (Part is { } now && now.Color1 == next.Color1 && Part.IsSameIdAndResource([now], [next])))
            return;
        var unLoader = new AssetBundleMemoryUnLoader();
        try
        {
            var template = await MyResources.LoadAssetBundleAsync<ObjectTemplate>($"{Folder}{slot}/{next.Name}.prefab", unLoader, cancellationToken);
            // A load may finish after its cancellation; without this check the outdated part would
            // replace the current one.
            cancellationToken.ThrowIfCancellationRequested();
            TakeDown();
            (Part, _unLoader) = (next, unLoader);
            if (template != null)
                _shown = Create(template, next, place);
        }
        catch
        {
            unLoader.Dispose();
            throw;
        }
    }

    public void TakeDown()
    {
        if (_shown != null)
            _shown.Destroy();
        _unLoader?.Dispose();
        (Part, _shown, _unLoader) = (null, null, null);
    }

    private static SceneObject Create(ObjectTemplate template, Part part, SceneObject place)
    {
        var made = template.Create(place);
        made.SetLayerRecursively(LayerValue.BackgroundLayer);
        // Sprites keep their own alpha, so one at 0.5 stays half transparent; a colour that can't
        // be parsed leaves the template's.
        if (Color.TryParse(part.Color1, out var color))
            foreach (var sprite in made.GetAllBelow<SpriteRenderer>(inactiveToo: true))
                sprite.Color = color with { A = sprite.Color.A };
        return made;
    }
}
