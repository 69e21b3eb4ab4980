namespace Engine;

/// <summary>A controller whose clips can be replaced by name, even while it plays.</summary>
public sealed class AnimatorOverride : AnimatorController
{
    private readonly Dictionary<string, AnimationClip> _replacements = [];
    private int _version;

    public AnimatorOverride(AnimatorController source)
        : base(source.Rules, new Dictionary<string, AnimationClip>())
    {
        Source = source;
        Name = source.Name;
    }

    public AnimatorController Source { get; }

    internal override int Version => _version + Source.Version;

    /// <summary>Puts a clip in place of the one authored under the name; null removes the replacement.</summary>
    public void SetClip(string name, AnimationClip? clip)
    {
        if (clip == null)
            _replacements.Remove(name);
        else
            _replacements[name] = clip;
        _version++;
    }

    /// <summary>The clip that plays under the name.</summary>
    public AnimationClip? GetClip(string name) => ClipOf(name);

    internal override AnimationClip? ClipOf(string name) => _replacements.TryGetValue(name, out var clip) ? clip : Source.ClipOf(name);

    internal override EngineObject CopyAsset()
    {
        var copy = new AnimatorOverride(Source) { Name = Name };
        foreach (var (name, clip) in _replacements)
            copy.SetClip(name, clip);
        return copy;
    }
}
