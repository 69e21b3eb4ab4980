namespace Engine;

/// <summary>
/// A value that exists once per running app, created on first use. For state behind static members: unlike a plain static field, it isn't shared by
/// tests that run in parallel. It ends with the app, and is disposed if it is <see cref="IDisposable"/>.
/// </summary>
public sealed class AppLocal<T>(Func<T> make)
{
    public T Value => (T)AppHost.Current.Locals.GetOrAdd(this, static (_, make) => make()!, make);
}
