/*
 * Keeps the themes in the order of their registration and publishes the current one. Asking and
 * changing are separate: RequestChangeTheme only emits the member and the index of the theme, and
 * CurrentTheme stays as it is until ChangeTheme is called.
 */
namespace Tesmira.Worlds;

/// <summary>
/// The index is a position in GetThemes(), so it depends on the order of registration.
/// </summary>
public readonly record struct MemberThemeIndexPair(WorldMatchMember Member, int ThemeIndex);

/// <summary>The world's themes, and the current one.</summary>
public sealed class WorldThemeManager
{
    private readonly List<WorldTheme> _themes = [];
    private readonly ReactiveProperty<WorldTheme?> _currentTheme = new();
    private readonly Subject<MemberThemeIndexPair> _onRequestChangeTheme = new();

    public ReadOnlyReactiveProperty<WorldTheme?> CurrentTheme => _currentTheme;

    /// <summary>Only the owner's device acts on these.</summary>
    public Observable<MemberThemeIndexPair> OnRequestChangeTheme => _onRequestChangeTheme;

    public void Register(WorldThemeSet? themeSet) => _themes.AddRange(themeSet != null ? themeSet.Themes : []);

    public void Register(WorldTheme theme) => _themes.Add(theme);

    public IReadOnlyList<WorldTheme> GetThemes() => _themes;

    public void RequestChangeTheme(WorldMatchMember member, string key)
    {
        // An unknown key gives -1 and is dropped without a request. If two themes share a key, the
        // one registered first is found.
        if (_themes.FindIndex(theme => theme.Key == key) is >= 0 and var index)
            _onRequestChangeTheme.OnNext(new(member, index));
    }

    public void ChangeTheme(WorldTheme theme) => _currentTheme.Value = theme;
}
