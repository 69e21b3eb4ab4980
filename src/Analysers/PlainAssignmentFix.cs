/*
 * Replaces a tuple assignment that PlainAssignmentAnalyser has reported with one statement for
 * each value. Both ways in, the single fix and the fix for a whole document, go through Fix, which
 * finds the assignments, looks at what holds each of them and hands over to FixStatement, FixBody
 * or FixLambda. These take their statements from Lines, which gets a workable order from
 * TupleAssignment.InOrder and lets Line and Assignment choose the shape of each one. Syntax trees
 * are immutable, so every step returns a new root and the next step must go on from that.
 */
using System.Collections.Generic;
using System.Collections.Immutable;
using System.Composition;
using System.Linq;
using System.Threading.Tasks;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CodeActions;
using Microsoft.CodeAnalysis.CodeFixes;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Formatting;
using static Microsoft.CodeAnalysis.CSharp.SyntaxFactory;

namespace Analysers;

/// <summary>Splits a tuple assignment into lines: in an editor, or everywhere with <c>dotnet format analyzers --diagnostics PLAIN001</c>.</summary>
[ExportCodeFixProvider(LanguageNames.CSharp), Shared]
public sealed class PlainAssignmentFix : CodeFixProvider
{
    public override ImmutableArray<string> FixableDiagnosticIds => ImmutableArray.Create(PlainAssignmentAnalyser.Id);

    /// <summary>
    /// A document's diagnostics are handled together in one pass over one tree, so there are no
    /// separate edits of the same text to be merged.
    /// </summary>
    public override FixAllProvider GetFixAllProvider() =>
        FixAllProvider.Create(
            async (context, document, diagnostics) =>
            {
                var root = await document.GetSyntaxRootAsync(context.CancellationToken);
                return document.WithSyntaxRoot(Fix(root!, diagnostics));
            }
        );

    public override async Task RegisterCodeFixesAsync(CodeFixContext context)
    {
        var root = await context.Document.GetSyntaxRootAsync(context.CancellationToken);
        // The new tree is made before the action is offered, so choosing the action merely swaps
        // it in.
        var fixedRoot = Fix(root!, context.Diagnostics);
        if (fixedRoot != root)
            context.RegisterCodeFix(
                CodeAction.Create("Assign one by one", _ => Task.FromResult(context.Document.WithSyntaxRoot(fixedRoot)), PlainAssignmentAnalyser.Id),
                context.Diagnostics
            );
    }

    private static SyntaxNode Fix(SyntaxNode root, IEnumerable<Diagnostic> diagnostics)
    {
        // An assignment that is an argument has the same span as the argument around it; the
        // innermost node of such a tie is the assignment. Its parent is what is kept, because the
        // parent decides the form of the rewrite and is the node to be replaced or changed.
        var parents = diagnostics
            .Select(diagnostic => root.FindNode(diagnostic.Location.SourceSpan, getInnermostNodeForTie: true))
            .OfType<AssignmentExpressionSyntax>()
            .Select(assignment => assignment.Parent!)
            .ToList();
        // Inner ones first, so that an assignment inside a lambda inside an assignment is found again.
        root = root.TrackNodes(parents);
        foreach (var parent in parents.OrderByDescending(parent => parent.Ancestors().Count()))
        {
            // The parents come from the tree as it was before any rewrite. Tracking finds the
            // present version of each, with what earlier rounds have changed inside it.
            var current = root.GetCurrentNode(parent)!;
            // A statement, an arrow body and a lambda can give way to several statements. Under
            // another parent, such as an argument, the tuple stays.
            root = current switch
            {
                ExpressionStatementSyntax statement => FixStatement(root, statement),
                ArrowExpressionClauseSyntax arrow => FixBody(root, arrow),
                LambdaExpressionSyntax lambda => FixLambda(root, lambda),
                _ => root,
            };
        }
        return root;
    }

    private static SyntaxNode FixStatement(SyntaxNode root, ExpressionStatementSyntax statement)
    {
        var lines = Lines((AssignmentExpressionSyntax)statement.Expression);
        // In a block or a switch section the new lines can take the statement's place in the list.
        if (statement.Parent is BlockSyntax or SwitchSectionSyntax or GlobalStatementSyntax)
        {
            // Comments and indentation before the old statement go to the first line, and what
            // followed it goes to the last, in place of the line feed that Lines has put there.
            lines[0] = lines[0].WithLeadingTrivia(statement.GetLeadingTrivia());
            lines[lines.Count - 1] = lines[lines.Count - 1].WithTrailingTrivia(statement.GetTrailingTrivia());
            return root.ReplaceNode(statement, lines);
        }
        // Elsewhere there is room for one statement only: in <c>if (ok) (a, b) = (1, 2);</c> the
        // block keeps both lines under the condition.
        return root.ReplaceNode(statement, Block(lines).WithTriviaFrom(statement).WithAdditionalAnnotations(Formatter.Annotation));
    }

    private static SyntaxNode FixBody(SyntaxNode root, ArrowExpressionClauseSyntax arrow)
    {
        var body = Block(Lines((AssignmentExpressionSyntax)arrow.Expression)).WithAdditionalAnnotations(Formatter.Annotation);
        // A member has either an arrow with a semicolon or a block, so both tokens of the old form
        // must go when the block comes. For other parents, such as a property with an arrow, there
        // is no member to build and the root is returned as it was.
        SyntaxNode? member = arrow.Parent switch
        {
            BaseMethodDeclarationSyntax method => method.WithExpressionBody(null).WithSemicolonToken(default).WithBody(body),
            LocalFunctionStatementSyntax method => method.WithExpressionBody(null).WithSemicolonToken(default).WithBody(body),
            AccessorDeclarationSyntax accessor => accessor.WithExpressionBody(null).WithSemicolonToken(default).WithBody(body),
            _ => null,
        };
        // Whatever followed the old member hung on the semicolon that has been dropped, so it is
        // copied from the old member.
        return member is null ? root : root.ReplaceNode(arrow.Parent!, member.WithTrailingTrivia(arrow.Parent!.GetTrailingTrivia()));
    }

    /// <summary>
    /// The cast holds because Fix comes here with the direct parent of an assignment, and in a
    /// lambda that makes the assignment its body.
    /// </summary>
    private static SyntaxNode FixLambda(SyntaxNode root, LambdaExpressionSyntax lambda) =>
        root.ReplaceNode(
            lambda,
            lambda.WithBody(Block(Lines((AssignmentExpressionSyntax)lambda.Body))).WithAdditionalAnnotations(Formatter.Annotation)
        );

    /// <summary>
    /// For &lt;c&gt;(a, b) = (1, a + 1)&lt;/c&gt; the order is &lt;c&gt;b = a + 1&lt;/c&gt;, then
    /// &lt;c&gt;a = 1&lt;/c&gt;, as b still needs the old a. InOrder gives null for a swap, but the
    /// analyser does not report those.
    /// </summary>
    private static List<StatementSyntax> Lines(AssignmentExpressionSyntax assignment) =>
        TupleAssignment.InOrder(assignment)!.Select(part => Line(part.Target, part.Value.WithoutTrivia()).WithTrailingTrivia(LineFeed)).ToList();

    /// <summary>
    /// &lt;c&gt;var (a, _) = (1, F())&lt;/c&gt; becomes &lt;c&gt;var a = 1;&lt;/c&gt; and
    /// &lt;c&gt;_ = F();&lt;/c&gt;, so the call still happens. A declared type is kept, and nested
    /// names stay together, as in &lt;c&gt;var (a, b) = P();&lt;/c&gt;. What is left over is an
    /// ordinary expression such as a field.
    /// </summary>
    private static StatementSyntax Line(SyntaxNode target, ExpressionSyntax value) =>
        target switch
        {
            SingleVariableDesignationSyntax name => Declaration(IdentifierName("var"), name, value),
            DeclarationExpressionSyntax { Designation: SingleVariableDesignationSyntax name } declaration => Declaration(
                declaration.Type,
                name,
                value
            ),
            ParenthesizedVariableDesignationSyntax names => ExpressionStatement(
                Assignment(DeclarationExpression(IdentifierName("var").WithTrailingTrivia(Space), names.WithoutTrivia()), value)
            ),
            DiscardDesignationSyntax => ExpressionStatement(Assignment(IdentifierName("_"), value)),
            _ => ExpressionStatement(Assignment(((ExpressionSyntax)target).WithoutTrivia(), value)),
        };

    /// <summary>
    /// The space after the type keeps it apart from the name; the elastic markers leave the other
    /// spacing to the formatter.
    /// </summary>
    private static StatementSyntax Declaration(TypeSyntax type, SingleVariableDesignationSyntax name, ExpressionSyntax value) =>
        LocalDeclarationStatement(
            VariableDeclaration(
                type.WithLeadingTrivia(ElasticMarker).WithTrailingTrivia(Space),
                SingletonSeparatedList(VariableDeclarator(name.Identifier.WithTrailingTrivia(ElasticMarker), null, EqualsValueClause(value)))
            )
        );

    /// <summary>What was <c>count + 1</c> in a tuple is <c>count++</c> on a line of its own.</summary>
    private static ExpressionSyntax Assignment(ExpressionSyntax target, ExpressionSyntax value)
    {
        // Only the left operand counts: <c>1 + count</c> stays a plain assignment, and so does
        // <c>a - b - c</c> for the target a, since its left operand is <c>a - b</c>.
        if (value is BinaryExpressionSyntax change && AreEquivalent(change.Left, target))
        {
            var isOne = change.Right is LiteralExpressionSyntax { Token.ValueText: "1" };
            // Other operators fall through to the plain form, so <c>count * 2</c> gives <c>count =
            // count * 2</c>.
            switch (change.Kind())
            {
                case SyntaxKind.AddExpression when isOne:
                    return PostfixUnaryExpression(SyntaxKind.PostIncrementExpression, target);
                case SyntaxKind.SubtractExpression when isOne:
                    return PostfixUnaryExpression(SyntaxKind.PostDecrementExpression, target);
                case SyntaxKind.AddExpression:
                    return Spaced(SyntaxKind.AddAssignmentExpression, target, change.Right);
                case SyntaxKind.SubtractExpression:
                    return Spaced(SyntaxKind.SubtractAssignmentExpression, target, change.Right);
            }
        }
        return Spaced(SyntaxKind.SimpleAssignmentExpression, target, value);
    }

    /// <summary>
    /// The factory picks the operator that belongs to the kind, and the spaces around it are set
    /// here, so that they do not depend on a formatter.
    /// </summary>
    private static ExpressionSyntax Spaced(SyntaxKind kind, ExpressionSyntax target, ExpressionSyntax value)
    {
        var assignment = AssignmentExpression(kind, target, value);
        return assignment.WithOperatorToken(assignment.OperatorToken.WithLeadingTrivia(Space).WithTrailingTrivia(Space));
    }
}
