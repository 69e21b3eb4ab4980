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

    /// <summary>A pause between frames, which isn't measured, for a case whose other threads or servers run in real time.</summary>
    public virtual TimeSpan Pause => TimeSpan.Zero;

    /// <summary>Fills the scene; runs in the new app.</summary>
    public abstract void SetUp();

    /// <summary>Before each frame, measured with it.</summary>
    public virtual void BeforeFrame() { }

    /// <summary>After the last frame.</summary>
    public virtual void TearDown() { }

    /// <summary>A long case runs only when it is asked for by its whole name.</summary>
    public virtual bool IsLong => false;

    /// <summary>Runs the case, and returns its line of the report.</summary>
    public virtual string Measure() => Measurement.Of(this).ToString();

    [GeneratedRegex("(?<!^)[A-Z]")]
    private static partial Regex WordStart();
}
