namespace Tesmira.Core;

/// <summary>What bloom and bokeh share: a blur through ever smaller render targets and back.</summary>
public abstract class BlurEffect(string name, int priority, bool active)
{
    private protected const int BrightPass = 0;
    private protected const int BlurPass = 1;
    private protected const int AddPass = 2;

    private static readonly NameHash BlurAmountProperty = "_BlurAmount";

    private readonly CameraCommands _commands = new();
    private Camera? _camera;
    private Material? _material;

    [Authored]
    public string Name { get; set; } = name;

    [Authored]
    public bool Active { get; set; } = active;

    /// <summary>Lower ones run first.</summary>
    public int Priority => priority;

    public Camera Camera
    {
        set
        {
            Detach();
            _camera = value;
        }
    }

    /// <summary>How far each blur step reaches.</summary>
    public abstract float BlurAmount { get; }

    private protected virtual bool IsVisible => Active;

    public void Start() => _material = new Material(App.Assets.Load<Shader>("Tesmira/Shaders/Bloom")!);

    /// <summary>Records this frame's commands, after those of the effects that were updated before.</summary>
    public void Update()
    {
        Detach();
        if (_material == null || _camera == null || !IsVisible)
            return;
        _material.Set(BlurAmountProperty, BlurAmount);
        Record(_commands, _material);
        _camera.Attach(_commands);
    }

    /// <summary>Takes the effect off the camera until the next update.</summary>
    public void Detach()
    {
        if (_camera != null)
            _camera.Detach(_commands);
        _commands.Clear();
    }

    /// <summary>Up to a diffusion of 1, each quarter uses more blur passes, and within a quarter the reach grows from 0.5 to 1.</summary>
    private protected static float BlurAmountOf(float diffusion) =>
        diffusion > 1 ? diffusion : (4 * diffusion - MathF.Floor(4 * diffusion - 0.001f)) * 0.5f + 0.5f;

    private protected abstract void Record(CameraCommands commands, Material material);

    /// <summary>Records a blur of the camera's picture and returns the name of the target that holds it.</summary>
    /// <param name="divisors">How many times smaller than the picture each target on the way is.</param>
    private protected NameHash Blur(int firstPass, params ReadOnlySpan<int> divisors)
    {
        var from = CameraCommands.Picture;
        var size = _camera!.PixelSize;
        for (var i = 0; i < divisors.Length; i++)
        {
            var to = new NameHash(i + 1);
            _commands.Borrow(to, Math.Max(1, (int)size.X / divisors[i]), Math.Max(1, (int)size.Y / divisors[i]));
            _commands.Draw(from, to, _material, i == 0 ? firstPass : BlurPass);
            _commands.Return(from);
            from = to;
        }
        return from;
    }
}
