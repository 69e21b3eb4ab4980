namespace Tesmira.Core;

/// <summary>Makes blurred copies of textures, for backgrounds.</summary>
public sealed class BlurImageComponent : Component
{
    /// <summary>How far the blur reaches; 1 keeps shapes, 3 leaves only colours.</summary>
    [Authored]
    private readonly float _offset = 1;

    /// <summary>How much the far samples weigh.</summary>
    [Authored]
    private readonly float _blur = 100;

    private Material? _material;

    /// <summary>Returns a copy half as wide and as high as the texture. It belongs to the caller.</summary>
    public RenderTarget Blur(Texture texture)
    {
        if (_material == null)
            _material = new Material(App.Assets.Load<Shader>("Tesmira/Shaders/Blur")!);
        var width = Math.Max(texture.Width / 2, 1);
        var height = Math.Max(texture.Height / 2, 1);
        var blurred = new RenderTarget(width, height);
        var temporary = RenderTarget.Borrow(width, height);
        App.Graphics.Draw(texture, blurred);
        _material.Set("_Falloff", 2000 / (_blur * _blur));
        _material.Set("_Step", new Vector4(_offset / width, 0, 0, 0));
        App.Graphics.Draw(blurred, temporary, _material);
        _material.Set("_Step", new Vector4(0, _offset / height, 0, 0));
        App.Graphics.Draw(temporary, blurred, _material);
        temporary.Return();
        return blurred;
    }
}
