namespace Benchmarks;

/// <summary>A scene whose frames are measured. Every class that derives from it is a case, named like the class.</summary>
public abstract class Benchmark
{
    public virtual AppOptions Options => new();

    /// <summary>Fills the scene; runs in the new app.</summary>
    public abstract void SetUp();

    /// <summary>Before each frame, measured with it.</summary>
    public virtual void BeforeFrame() { }
}
