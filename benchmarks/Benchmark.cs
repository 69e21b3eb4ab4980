using System.Text.RegularExpressions;

namespace Benchmarks;

/// <summary>A scene whose frames are measured. Every class that derives from it is a case.</summary>
public abstract partial class Benchmark
{
    /// <summary>The class name in small letters, with dashes.</summary>
    public string Name => WordStart().Replace(GetType().Name, "-$0").ToLowerInvariant();

    /// <summary>Whether its picture is drawn, which a case about plain work does without.</summary>
    public virtual bool Draws => false;

    /// <summary>For a case that needs more than the engine.</summary>
    public virtual AppOptions? Options => null;

    /// <summary>Between frames and not measured, for a case whose workers go by the wall clock.</summary>
    public virtual TimeSpan Pause => TimeSpan.Zero;

    /// <summary>Fills the scene; runs in the new app.</summary>
    public abstract void SetUp();

    /// <summary>Before each frame, measured with it.</summary>
    public virtual void BeforeFrame() { }

    [GeneratedRegex("(?<!^)[A-Z]")]
    private static partial Regex WordStart();
}
