/*
 * Copies the value of one authored member for a copied tree. Of picks the way by type and calls
 * itself through CopyList for items, while IsPlain tells callers when that work can be skipped.
 */
using System.Collections;

namespace Engine;

/// <summary>
/// How authored values are copied: references into the tree lead to the copy, lists and plain authored objects are copied,
/// everything else is shared.
/// </summary>
internal static class AuthoredCopy
{
    /// <summary>
    /// An interface is not plain, since the object behind it may need copying.
    /// </summary>
    public static bool IsPlain(Type type) =>
        AuthoredList.ItemOf(type) == null
        && !type.IsInterface
        && !type.IsAssignableTo(typeof(EngineObject))
        && AuthoredType.Of(type).Members.Count == 0;

    public static object? Of(object? value, Type type, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        if (value is null)
            return null;
        if (AuthoredList.ItemOf(type) is { } item)
            return CopyList((IEnumerable)value, type, item, copies);
        // An object that is not in the map lies outside the copied tree and stays shared.
        if (value is EngineObject original)
            return copies.TryGetValue(original, out var copy) ? copy : original;
        var authored = AuthoredType.Of(value.GetType());
        return authored.Members.Count > 0 ? authored.CopyOf(value, copies) : value;
    }

    private static object CopyList(IEnumerable list, Type type, Type item, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        // A shallow clone is enough when there are no items or they are shared anyway.
        if (list is Array { Length: 0 } || (list is Array && IsPlain(item)))
            return ((Array)list).Clone();
        var items = new List<object?>();
        foreach (var value in list)
            items.Add(Of(value, item, copies));
        return AuthoredList.Make(type, item, items);
    }
}
