using System.Collections;
using System.Reflection;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// A component, a data asset or a plain authored object while its file is being read: what it is, which members the file
/// sets, and what else its class requires.
/// </summary>
/// <param name="owner">The scene object below which references are looked for; null in files without a tree.</param>
internal sealed class AuthoredTarget(object target, SceneObject? owner, XElement source)
{
    private readonly AuthoredType _type = AuthoredType.Of(target.GetType());
    private readonly HashSet<AuthoredMember> _written = [];

    public object Value => target;
    public XElement Source => source;

    /// <summary>The member that the file sets with this name; each can be set once.</summary>
    public AuthoredMember? ClaimMember(string name) => _type.Find(name) is { } member && _written.Add(member) ? member : null;

    /// <summary>Lets members that the file does not set find their objects by name.</summary>
    public void BindByName()
    {
        if (owner is not null)
            foreach (var member in _type.Members.Where(member => !_written.Contains(member)))
                BindByName(member, owner);
    }

    /// <summary>What is still missing, in words.</summary>
    public IEnumerable<string> Missing() =>
        _type.Members.Where(member => !member.Type.IsValueType).SelectMany(MissingIn).Concat(owner is null ? [] : MissingOn(owner));

    private void BindByName(AuthoredMember member, SceneObject from)
    {
        var type = member.Item ?? member.Type;
        if (!AuthoredReference.IsObjectReference(type) || member.Get(target) is not (null or ICollection { Count: 0 }))
            return;
        if (member.Item == null)
        {
            if (AuthoredReference.Nearest(from, member.ObjectName, type) is { } found)
                member.Set(target, found);
        }
        else if (AuthoredReference.All(from, member.ObjectName, type).ToArray() is { Length: > 0 } all)
            member.Set(target, AuthoredList.Make(member.Type, type, all));
    }

    private IEnumerable<string> MissingIn(AuthoredMember member)
    {
        var value = member.Get(target);
        // If the file sets the member and that has failed, the fault was reported already.
        if (value is null && !member.Optional && !_written.Contains(member))
            yield return AuthoredReference.IsObjectReference(member.Type)
                ? $"a {member.Type.Name} on an object '{member.ObjectName}' below it"
                : $"'{member.Name}', a {member.Type.Name}";
        if (value is not ICollection list)
            yield break;
        if (member.Attribute.Count > 0 && list.Count != member.Attribute.Count)
            yield return $"{member.Attribute.Count} in '{member.Name}', but there are {list.Count}";
        if (
            member.Attribute.SameCountAs?.TrimStart('_') is { } name
            && _type.Find(name)?.Get(target) is ICollection other
            && other.Count != list.Count
        )
            yield return $"as many in '{member.Name}' as in '{name}', but there are {list.Count} and {other.Count}";
    }

    private IEnumerable<string> MissingOn(SceneObject owner) =>
        target.GetType().GetCustomAttributes<NeedsAttribute>().SelectMany(needs => needs.MissingOn(owner));
}
