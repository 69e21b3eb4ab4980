using System.Reflection;
using System.Text;

namespace Engine;

/// <summary>One value of a <see cref="Style"/>, as sheets name it.</summary>
internal abstract class StyleMember
{
    /// <summary>All members by their names in sheets: "font-size" is <see cref="Style.FontSize"/>.</summary>
    public static IReadOnlyDictionary<string, StyleMember> ByName { get; } =
        typeof(Style).GetProperties(BindingFlags.Instance | BindingFlags.Public).ToDictionary(property => NameOf(property.Name), Make);

    /// <summary>Reads a value as it is written in a sheet; returns false if it is invalid.</summary>
    public abstract bool Read(string text, Style to);

    /// <summary>Copies the value, if the first style has one.</summary>
    public abstract void Copy(Style from, Style to);

    private static StyleMember Make(PropertyInfo property) =>
        (StyleMember)Activator.CreateInstance(typeof(Member<>).MakeGenericType(property.PropertyType), property)!;

    private static string NameOf(string property)
    {
        var name = new StringBuilder();
        foreach (var letter in property)
            name.Append(char.IsUpper(letter) && name.Length > 0 ? "-" : "").Append(char.ToLowerInvariant(letter));
        return name.ToString();
    }

    private sealed class Member<T>(PropertyInfo property) : StyleMember
    {
        private readonly Func<Style, T> _get = property.GetMethod!.CreateDelegate<Func<Style, T>>();
        private readonly Action<Style, T> _set = property.SetMethod!.CreateDelegate<Action<Style, T>>();

        public override bool Read(string text, Style to)
        {
            if (StyleValue.Read(typeof(T), text) is not T value)
                return false;
            _set(to, value);
            return true;
        }

        public override void Copy(Style from, Style to)
        {
            var value = _get(from);
            if (value is not null)
                _set(to, value);
        }
    }
}
