using System.Globalization;
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>A named piece of a game's state, of which each user has a value that everybody can read.</summary>
public sealed class SynchronizedValue<T>
{
    private readonly SynchronizedValue _manager = SynchronizedValue.Instance;
    private readonly ReactiveProperty<Dictionary<string, object?>?> _channel = new();
    private readonly ReactiveProperty<Dictionary<string, T>?> _values = new();
    private readonly Dictionary<string, ReactiveProperty<T>> _byUser = [];
    private readonly Subject<(string PumloId, T Value)> _onAnyChanged = new();
    private readonly string _key;
    private readonly bool _isRemained;
    private readonly bool _allowViewerSending;
    private readonly T _defaultValue;

    /// <param name="isRemained">The owner keeps it in the phase, so users who join later get it too.</param>
    /// <param name="allowViewerSending">Lets users who do not play set it too.</param>
    public SynchronizedValue(string key, bool isRemained = false, bool allowViewerSending = false, T defaultValue = default!)
    {
        _key = key;
        _isRemained = isRemained;
        _allowViewerSending = allowViewerSending;
        _defaultValue = defaultValue;
        _manager.Register(key, _channel);
        _channel.WhereNotNull().Subscribe(Merge);
        if (isRemained)
            _manager.ApplyBackUp(key);
    }

    /// <summary>Sets the user's own value. On a guest's device a remained value only changes when it comes back in the owner's phase.</summary>
    public void SetValue(T value)
    {
        if (!_allowViewerSending && !_manager.IsOwner() && !_manager.GetIsAllowSetValueMember())
            return;
        if (!_isRemained || _manager.IsOwner())
            _channel.Value = new() { [_manager.GetSelfPumloId()] = value };
        _manager.Enqueue(_key, value, _isRemained);
    }

    /// <summary>By user; null until the first value. Like the other observables it also emits values that are set again unchanged.</summary>
    public ReadOnlyReactiveProperty<Dictionary<string, T>?> GetReactivePropertyForAll() => _values;

    public Observable<(string PumloId, T Value)> OnAnyReactivePropertyChanged() => _onAnyChanged;

    public ReadOnlyReactiveProperty<T> GetReactivePropertySpecifiedByPumloId(string pumloId)
    {
        if (!_byUser.TryGetValue(pumloId, out var value))
        {
            value = new(_values.Value is { } all ? all.GetValueOrDefault(pumloId, _defaultValue) : _defaultValue);
            _byUser.Add(pumloId, value);
        }

        return value;
    }

    public ReadOnlyReactiveProperty<T> GetReactivePropertyOfHost() => GetReactivePropertySpecifiedByPumloId(_manager.GetHostPumloId());

    /// <summary>A player's own value; a viewer follows the owner's.</summary>
    public ReadOnlyReactiveProperty<T> GetReactivePropertyOfPlayer() =>
        GetReactivePropertySpecifiedByPumloId(_manager.GetIsAllowSetValueMember() ? _manager.GetSelfPumloId() : _manager.GetHostPumloId());

    private static T Decode(object? raw) =>
        raw switch
        {
            JsonElement { ValueKind: JsonValueKind.Number or JsonValueKind.String } json when IsNumber(typeof(T)) => ToNumber(json.ToString()),
            JsonElement json => MultiGameUtil.FromJson<T>(json)!,
            _ => raw is T value ? value : default!,
        };

    private static bool IsNumber(Type type) => !type.IsEnum && Type.GetTypeCode(type) is >= TypeCode.Int16 and <= TypeCode.Double;

    private static T ToNumber(string text)
    {
        try
        {
            var culture = CultureInfo.InvariantCulture;
            object number = long.TryParse(text, culture, out var whole) ? (object)whole : double.Parse(text, culture);
            return (T)Convert.ChangeType(number, typeof(T), culture);
        }
        catch (Exception error) when (error is FormatException or OverflowException)
        {
            return default!;
        }
    }

    private void Merge(Dictionary<string, object?> update)
    {
        var all = _values.Value ?? [];
        foreach (var (user, raw) in update)
        {
            var value = Decode(raw);
            all[user] = value;
            _byUser.GetValueOrDefault(user)?.OnNext(value);
            _onAnyChanged.OnNext((user, value));
        }
        _values.OnNext(all);
    }
}
