<?xml version="1.0" encoding="UTF-8"?>
<!--
  Brings RSS 0.9x, 1.0 and 2.0 and Atom 0.3 and 1.0 into the one layout that the feed parser reads:

    <feed> <channel/> <item/> <item/> ... </feed>

  Channel and items have the children title, description, content, date and link, each one text.
  dt:dt="string" marks a text as HTML, dt:dt="dateTime" as a date. What is no feed is an error.

  The time for "a | b" grows with the product of the two counts, hence "a[1] | b[1]".
-->
<xsl:stylesheet version="1.0"
    xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:dt="urn:quillon:datatypes"
    xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"
    xmlns:r09="http://my.netscape.com/rdf/simple/0.9/"
    xmlns:r10="http://purl.org/rss/1.0/"
    xmlns:r20="http://backend.userland.com/rss2"
    xmlns:a03="http://purl.org/atom/ns#"
    xmlns:a10="http://www.w3.org/2005/Atom"
    xmlns:dc="http://purl.org/dc/elements/1.1/"
    xmlns:content="http://purl.org/rss/1.0/modules/content/"
    exclude-result-prefixes="rdf r09 r10 r20 a03 a10 dc content">

  <xsl:output method="xml" encoding="UTF-8"/>

  <xsl:variable name="nameCharacters"
      select="'#0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'"/>
  <xsl:variable name="longestTitle" select="1000"/> <!-- as far as entities are looked for -->

  <!-- The dialects -->

  <xsl:template match="/rss[channel] | /r20:rss[r20:channel] | /rdf:RDF[r09:channel or r10:channel]">
    <xsl:variable name="channel" select="(channel[1] | r09:channel[1] | r10:channel[1] | r20:channel[1])[1]"/>
    <feed>
      <channel><xsl:apply-templates select="$channel" mode="rss"/></channel>
      <xsl:for-each select="(. | $channel)/*[self::item or self::r09:item or self::r10:item or self::r20:item]">
        <item><xsl:apply-templates select="." mode="rss"/></item>
      </xsl:for-each>
    </feed>
  </xsl:template>

  <xsl:template match="/a03:feed | /a10:feed">
    <feed>
      <channel><xsl:apply-templates select="." mode="atom"/></channel>
      <xsl:for-each select="*[self::a03:entry or self::a10:entry]">
        <item><xsl:apply-templates select="." mode="atom"/></item>
      </xsl:for-each>
    </feed>
  </xsl:template>

  <xsl:template match="*">
    <xsl:message terminate="yes">The document is no news feed.</xsl:message>
  </xsl:template>

  <!-- RSS: a channel or an item -->

  <xsl:template match="*" mode="rss">
    <title>
      <xsl:apply-templates select="(title[1] | r09:title[1] | r10:title[1] | r20:title[1])[1]" mode="rss-title"/>
    </title>
    <description>
      <xsl:apply-templates mode="html"
          select="(description[1] | r09:description[1] | r10:description[1] | r20:description[1])[1]"/>
    </description>
    <content><xsl:apply-templates select="content:encoded[1]" mode="html"/></content>
    <date dt:dt="dateTime">
      <xsl:variable name="published" select="normalize-space(pubDate[1] | r20:pubDate[1])"/>
      <xsl:choose>
        <xsl:when test="$published"><xsl:value-of select="$published"/></xsl:when>
        <xsl:when test="dc:date"><xsl:value-of select="normalize-space(dc:date)"/></xsl:when>
        <xsl:otherwise>
          <xsl:value-of select="normalize-space(lastBuildDate[1] | r20:lastBuildDate[1])"/>
        </xsl:otherwise>
      </xsl:choose>
    </date>
    <link>
      <xsl:variable name="link" select="normalize-space(link[1] | r09:link[1] | r10:link[1] | r20:link[1])"/>
      <xsl:value-of select="$link"/>
      <xsl:if test="not($link)">
        <xsl:value-of
            select="normalize-space(*[self::guid or self::r20:guid][not(@isPermaLink) or @isPermaLink = 'true'])"/>
      </xsl:if>
    </link>
  </xsl:template>

  <!-- RSS does not say whether a title is HTML. A closing tag or an entity gives it away: without
       the characters of names, an entity is "&;". -->
  <xsl:template match="*" mode="rss-title">
    <xsl:choose>
      <xsl:when test="* or contains(., '&lt;/') or
                      (contains(., '&amp;') and
                       contains(translate(substring(., 1, $longestTitle), $nameCharacters, ''), '&amp;;'))">
        <xsl:apply-templates select="." mode="html"/>
      </xsl:when>
      <xsl:otherwise><xsl:value-of select="normalize-space()"/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <!-- Atom: the feed or an entry -->

  <xsl:template match="*" mode="atom">
    <title><xsl:apply-templates select="(a03:title[1] | a10:title[1])[1]" mode="atom-text"/></title>
    <description>
      <xsl:apply-templates mode="atom-text"
          select="(a03:summary[1] | a10:summary[1] | a03:tagline[1] | a10:subtitle[1])[1]"/>
    </description>
    <content><xsl:apply-templates select="(a03:content[1] | a10:content[1])[1]" mode="atom-text"/></content>
    <date dt:dt="dateTime">
      <xsl:variable name="published" select="normalize-space(a03:issued[1] | a10:published[1])"/>
      <xsl:value-of select="$published"/>
      <xsl:if test="not($published)">
        <xsl:value-of select="normalize-space(a03:modified[1] | a10:updated[1])"/>
      </xsl:if>
    </date>
    <link>
      <xsl:value-of
          select="normalize-space(*[self::a03:link or self::a10:link][not(@rel) or @rel = 'alternate']/@href)"/>
    </link>
  </xsl:template>

  <xsl:template match="*" mode="atom-text">
    <xsl:variable name="isBinary"
        select="contains(@type, '/') and not(starts-with(@type, 'text/') or contains(@type, 'xml'))"/>
    <xsl:choose>
      <xsl:when test="@src or @mode = 'base64' or $isBinary"/>
      <xsl:when test="* or @type = 'html' or @type = 'text/html' or
                      (@mode = 'escaped' and contains(@type, 'html'))">
        <xsl:apply-templates select="." mode="html"/>
      </xsl:when>
      <xsl:otherwise><xsl:value-of select="normalize-space()"/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <!-- HTML, whether it came as text or as elements -->

  <xsl:template match="*" mode="html">
    <xsl:attribute name="dt:dt">string</xsl:attribute>
    <xsl:choose>
      <xsl:when test="*">
        <!-- Elements written into a CDATA section are text for the reader. Nothing in them can end
             the section, because every ">" of their text is written as an entity. -->
        <xsl:text disable-output-escaping="yes">&lt;![CDATA[</xsl:text>
        <xsl:apply-templates mode="elements"/>
        <xsl:text disable-output-escaping="yes">]]&gt;</xsl:text>
      </xsl:when>
      <xsl:otherwise><xsl:value-of select="."/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <xsl:template match="*" mode="elements">
    <xsl:element name="{local-name()}"><xsl:apply-templates mode="elements"/></xsl:element>
  </xsl:template>

</xsl:stylesheet>
