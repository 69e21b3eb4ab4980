namespace Tesmira.Content;

/// <summary>
/// Makes one kind of content. The same sources must always give the same bytes, because a bundle is stored by its hash:
/// no clock, no random numbers without a fixed seed, no order that depends on threads.
/// </summary>
internal abstract class Generator
{
    /// <summary>What messages to the developer call it.</summary>
    public virtual string Name => GetType().Name;

    /// <summary>
    /// The files and folders of the project that it reads. Nothing is made again while they stay the same and so does the code that
    /// it reaches, which <see cref="CodeHash"/> finds by itself.
    /// </summary>
    public virtual IReadOnlyList<string> Sources => [];

    /// <summary>Whatever else the result depends on, such as one row of a table.</summary>
    public virtual string Settings => "";

    /// <summary>Photographs the bundles that others made, so it runs after them.</summary>
    public virtual bool RunsLast => false;

    /// <summary>It takes long and no photograph shows its result. So it runs in parallel with the others, and none waits for it.</summary>
    public virtual bool StandsAlone => false;

    /// <summary>For one that runs last: whether a change in the other's bundles can change its pictures.</summary>
    public virtual bool DependsOn(Generator other) => other is not BundledFile;

    /// <summary>Makes everything and hands it to the output. A fault in a source is a <see cref="ContentException"/>.</summary>
    public abstract void Make(ProjectFolder project, ContentOutput output);

    /// <summary>For one that runs last: all of its class have run, one after another on this thread. Frees what they shared.</summary>
    public virtual void Finish() { }
}

/// <summary>A fault in the authored content, told so that its author can mend it.</summary>
internal sealed class ContentException(string message) : Exception(message)
{
    /// <summary>A fault at a line of a file, in the form that editors can jump to.</summary>
    public static ContentException At(string file, int line, string message) => new($"{file}:{line}: {message}");
}
