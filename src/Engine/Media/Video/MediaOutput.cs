namespace Engine;

/// <summary>Shows a player's video on the renderer of the same object.</summary>
public sealed class MediaOutput : Component
{
    private static readonly NameHash MainTex = "_MainTex";

    private readonly ShaderValues _values = new();

    [Authored]
    public MediaPlayer? Player { get; set; }

    /// <summary>Shown while there is no frame.</summary>
    [Authored]
    public Texture? DefaultTexture { get; set; }

    protected override void OnCreate() => Owner.Require<Renderer>().Overrides = _values;

    protected override void OnLate()
    {
        Texture? frame = Player != null ? Player.Texture : null;
        var shown = frame != null ? frame : DefaultTexture;
        if (!ReferenceEquals(_values.GetTexture(MainTex), shown))
            _values.Set(MainTex, shown);
    }
}
