using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Analysers;

/// <summary>What <c>(a, b) = (x, y)</c> assigns, one by one.</summary>
internal static class TupleAssignment
{
    /// <summary>
    /// The single assignments in an order that gives the same result, or null if there is none, as in a swap,
    /// or if either side is not written as a tuple.
    /// </summary>
    public static IReadOnlyList<(SyntaxNode Target, ExpressionSyntax Value)>? InOrder(AssignmentExpressionSyntax assignment)
    {
        if (assignment.Right is not TupleExpressionSyntax values)
            return null;
        var targets = Targets(assignment.Left);
        if (targets is null || targets.Count != values.Arguments.Count)
            return null;

        var waiting = targets.Zip(values.Arguments, (target, value) => (Target: target, Value: value.Expression)).ToList();
        var ordered = new List<(SyntaxNode, ExpressionSyntax)>();
        while (waiting.Count > 0)
        {
            var next = waiting.FindIndex(candidate => !waiting.Any(other => other != candidate && Reads(other, candidate.Target)));
            if (next < 0)
                return null;
            ordered.Add(waiting[next]);
            waiting.RemoveAt(next);
        }
        return ordered;
    }

    private static IReadOnlyList<SyntaxNode>? Targets(ExpressionSyntax left) =>
        left switch
        {
            TupleExpressionSyntax tuple => tuple.Arguments.Select(argument => (SyntaxNode)argument.Expression).ToList(),
            DeclarationExpressionSyntax { Designation: ParenthesizedVariableDesignationSyntax names } => names.Variables.ToList<SyntaxNode>(),
            _ => null,
        };

    /// <summary>Whether an assignment reads <paramref name="target"/>, and so must run before that is overwritten.</summary>
    private static bool Reads((SyntaxNode Target, ExpressionSyntax Value) assignment, SyntaxNode target) =>
        target is ExpressionSyntax
        && (
            assignment.Value.DescendantNodesAndSelf().Any(node => IsSame(node, target))
            || assignment.Target.DescendantNodes().Any(node => IsSame(node, target))
        );

    /// <summary>In <c>other.Name</c> the name is that of another object's member.</summary>
    private static bool IsSame(SyntaxNode node, SyntaxNode target) =>
        SyntaxFactory.AreEquivalent(node, target) && !(node.Parent is MemberAccessExpressionSyntax access && access.Name == node);
}
