namespace Engine;

/// <summary>
/// A value that exists once per running app, created on first use. For state behind static members: in a static field of
/// this type, tests that run in parallel don't share it. It ends with the app, and is disposed if it is
/// <see cref="IDisposable"/>.
/// </summary>
public sealed class AppLocal<T>(Func<T> make)
{
    public T Value => (T)AppHost.Current.Locals.GetOrAdd(this, static (_, make) => make()!, make);
}
