using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The component that lists by name what can be found on a skeleton: locators, and bones.</summary>
internal static class SkeletonLists
{
    public static XElement Element(IReadOnlyList<string> names) =>
        new("CharacterSkeleton", List("AnchorList", names.Where(IsLocator)), List("SlotList", names.Where(name => !IsLocator(name))));

    private static bool IsLocator(string name) => name.StartsWith("ACC_");

    private static XElement List(string member, IEnumerable<string> names) =>
        new(member, names.Select(name => new XElement("Item", new XAttribute("name", name), new XAttribute("tf", name))));
}
