namespace Engine;

/// <summary>
/// A value that each running app has for itself, made on first use. For the static doors that a whole app uses: kept in
/// a static field of this type, tests that run side by side do not see each other's. It goes with the app, disposed if
/// it can be.
/// </summary>
public sealed class AppLocal<T>(Func<T> make)
{
    public T Value => (T)AppHost.Current.Locals.GetOrAdd(this, static (_, make) => make()!, make);
}
