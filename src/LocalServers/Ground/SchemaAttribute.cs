using System.Reflection;

namespace Tesmira.LocalServers;

/// <summary>
/// A change of the database, written on the class that uses its tables. It is applied to each database once, so a step that has been released is
/// never edited: a further column is a further step. Steps run in the order of their numbers; 0 is for the tables that all others need.
/// </summary>
/// <param name="name">A feature and a number, such as "gacha-1".</param>
/// <param name="sql">One statement or several.</param>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
internal sealed class SchemaAttribute(string name, string sql) : Attribute
{
    public string Name => name;

    public string Sql => sql;

    /// <summary>A query that finds a row if the change has already been made, in databases from before steps were recorded.</summary>
    public string? Unless { get; set; }

    public static IReadOnlyList<SchemaAttribute> All { get; } =
    [
        .. typeof(SchemaAttribute)
            .Assembly.GetTypes()
            .SelectMany(type => type.GetCustomAttributes<SchemaAttribute>())
            .ToDictionary(step => step.Name) // throws for a duplicate name
            .Values.OrderBy(step => int.Parse(step.Name.Split('-')[^1]))
            .ThenBy(step => step.Name, StringComparer.Ordinal),
    ];
}
